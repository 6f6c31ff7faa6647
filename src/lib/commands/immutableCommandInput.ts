/** Freezes a value and all that can be reached from it, so that it can be handed out as it is. */
export function immutableCommandInput<T>(value: T): T {
  const seen = new Set<object>()
  const freeze = (item: unknown): void => {
    if (typeof item !== 'object' || item === null || seen.has(item)) return
    seen.add(item)
    Object.values(Object.freeze(item)).forEach(freeze)
  }
  freeze(value)
  return value
}
