import { isWritten } from '@/lib/valueChecks'

/** What an author is told when a card breaks a rule. */
export function rule(holds: unknown, message: string): asserts holds {
  if (!holds) throw new Error(message)
}

export function distinctIds(items: readonly { id: string }[], label: string): void {
  rule(areDistinct(items.map(({ id }) => id)), `${label}: duplicate ID`)
}

export function areDistinct(values: readonly unknown[]): boolean {
  return new Set(values).size === values.length
}

/** The items of a list that came from outside. What isn't a record counts as an empty one. */
export function recordsOf<Item extends object>(list: readonly Item[] | undefined): readonly Item[] {
  if (!Array.isArray(list)) return []
  return list.map((item) => (typeof item === 'object' && item !== null ? item : {}))
}

export const isJapaneseReading = (text: unknown) => isWritten(text) && !/[A-Za-z]/.test(text)
