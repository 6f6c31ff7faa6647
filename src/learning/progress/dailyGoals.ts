export const DEFAULT_DAILY_WORD_GOAL = 10
export const DEFAULT_DAILY_REVIEW_CAP = 20

/** A word of the running session is asked this much early, so that nobody waits for it. */
export const INTRADAY_LEAD_MS = 20 * 60_000

const GREATEST = 2 ** 31 - 1

export function validDailyNewGoal(value: unknown): value is number {
  return isWholeBetween(0, value)
}

/** Null stands for no cap. */
export function validDailyReviewCap(value: unknown): value is number | null {
  return value === null || isWholeBetween(1, value)
}

function isWholeBetween(least: number, value: unknown): value is number {
  return Number.isSafeInteger(value) && least <= (value as number) && (value as number) <= GREATEST
}
