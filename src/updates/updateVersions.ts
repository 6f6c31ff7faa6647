type VersionTuple = [major: number, minor: number, patch: number]

/** Exactly three groups of digits. The server compares the same way, so no suffix is understood here. */
export function parseSemverTuple(text: string | null | undefined): VersionTuple | null {
  const groups = /^(\d{1,8})\.(\d{1,8})\.(\d{1,8})$/.exec(text?.trim() ?? '')
  return groups ? [Number(groups[1]), Number(groups[2]), Number(groups[3])] : null
}

/** Null when either text is no version. */
export function compareSemver(
  left: string | null | undefined,
  right: string | null | undefined,
): -1 | 0 | 1 | null {
  const [a, b] = [parseSemverTuple(left), parseSemverTuple(right)]
  if (!a || !b) return null
  const [major, minor, patch] = [a[0] - b[0], a[1] - b[1], a[2] - b[2]]
  return Math.sign(major || minor || patch) as -1 | 0 | 1
}

/** A version and its build as one text, such as "1.4.0 (57)". */
export function formatBuildLabel(
  version: string | null | undefined,
  build: number | null | undefined,
): string {
  const text = version?.trim() ?? ''
  if (!build || build <= 0) return text
  return text ? `${text} (${build})` : String(build)
}
