/** What the work gives, or nothing when it throws. For reports and conversions that must never fail. */
export function quietly<T>(work: () => T): T | undefined {
  try {
    return work()
  } catch {
    return undefined
  }
}
