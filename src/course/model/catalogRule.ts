/*
 * Gives catalogue checks a common message prefix and shares their tests for names, revisions and
 * repeated ids.
 */
import { isFilled, isRecord } from '@/lib/valueChecks'
import { areDistinct, rule } from './cardRule'

export type Named = Record<string, unknown> & { id: string; title: string }

export function catalogRule(holds: unknown, reason: string): asserts holds {
  rule(holds, `Invalid course catalogue: ${reason}`)
}

export function distinctRule(items: readonly { id: string }[], word: string): void {
  catalogRule(areDistinct(items.map(({ id }) => id)), `duplicate ${word}`)
}

export const isNamed = (value: unknown): value is Named =>
  isRecord(value) && isFilled(value.id) && isFilled(value.title)

/**
 * Zero, 1.5 and 2 ** 53 all fail; from 2 ** 53 on, neighbouring integers can share one number.
 */
export const isRevision = (value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 1
