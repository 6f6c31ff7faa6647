const HYPHENATED = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/
const BARE = /^([0-9a-f]{8})([0-9a-f]{4})([0-9a-f]{4})([0-9a-f]{4})([0-9a-f]{12})$/

/** The row id behind a public id, or behind a plain UUID; null for anything else. */
export function decodePublicUuid(text: string, prefix: string): string | null {
  const digits = (text.startsWith(prefix) ? text.slice(prefix.length) : text).toLowerCase()
  if (HYPHENATED.test(digits)) return digits
  return BARE.exec(digits)?.slice(1).join('-') ?? null
}
