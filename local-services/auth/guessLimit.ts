import { authError } from './authError.ts'

const GUESSES = 10
const FORGOTTEN_AFTER_MS = 10 * 60_000

/** Lets nobody try one secret after the other against the same account. */
export function createGuessLimit(clock = Date.now) {
  const guesses = new Map<string, number[]>()
  return {
    /** Refuses the guess when there were too many lately. */
    count(account: string): void {
      const since = clock() - FORGOTTEN_AFTER_MS
      const recent = (guesses.get(account) ?? []).filter((time) => time > since)
      if (recent.length >= GUESSES) throw authError(429, 'too_many_requests')
      guesses.set(account, [...recent, clock()])
    },
    forget: (account: string) => void guesses.delete(account),
  }
}
