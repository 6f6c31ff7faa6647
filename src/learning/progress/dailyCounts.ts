/*
 * Counts the distinct words of one learning day from review rows or activity facts. The functions
 * share no state: each gets the time zone and the current time, and leaves the bounds of the day
 * to `learningDay`.
 */
import { learningDay, withinLearningDay, type Instant, type LearningDay } from './learningDay'

export type ReviewRow = { identity_id: string; reviewed_at: string; fact?: string | null }

/** Words met for the first time today. */
export function dailyWordCount(
  rows: readonly ReviewRow[],
  timeZone: string,
  now: Instant = Date.now(),
): { day: LearningDay; count: number } {
  // Holds the earliest time of each word, so the rows may come in any order. They must reach back
  // to the first meeting, or an old word would count as new.
  const first = new Map<string, number>()
  for (const { identity_id: word, reviewed_at } of rows) {
    const time = Date.parse(reviewed_at)
    // An unreadable time is skipped, as a single NaN would spoil the minimum for its word.
    if (word && !Number.isNaN(time)) first.set(word, Math.min(time, first.get(word) ?? time))
  }
  const count = [...first.values()].filter(withinLearningDay(timeZone, now)).length
  return { day: learningDay(now, timeZone), count }
}

/** Words recalled today, with or without success. */
export function dailyReviewCount(
  rows: readonly ReviewRow[],
  timeZone: string,
  now: Instant = Date.now(),
): { day: LearningDay; count: number; reviewedIds: readonly string[] } {
  const isToday = withinLearningDay(timeZone, now)
  const reviewed = rows.filter(
    ({ identity_id, reviewed_at, fact }) =>
      identity_id && (!fact || isRecall(fact)) && isToday(Date.parse(reviewed_at)),
  )
  // The set keeps a word once, at the place of its first row today.
  const reviewedIds = [...new Set(reviewed.map(({ identity_id }) => identity_id))]
  return { day: learningDay(now, timeZone), count: reviewedIds.length, reviewedIds }
}

export type ActivityFact = {
  identityId: string
  fact: string
  reviewedAt: string
  lastReviewAt?: string
  reps: number
}

/** The words of today: those studied for the first time, and those met again. */
export function learningDayActivity(
  facts: readonly ActivityFact[],
  timeZone: string,
  now: Instant,
): { studied: ReadonlySet<string>; reviewed: ReadonlySet<string> } {
  const isToday = withinLearningDay(timeZone, now)
  const studied = new Set<string>()
  const reviewed = new Set<string>()
  for (const { identityId, fact, reviewedAt, lastReviewAt, reps } of facts) {
    // An advance without a question counts only while it is the word's latest review. The two
    // times are compared as texts, so they must be written alike.
    const counts = isRecall(fact) || (fact === 'advance_no_question' && lastReviewAt === reviewedAt)
    if (!counts || !Number.isInteger(reps) || reps < 1) continue
    // A word with facts of 1 and 2 `reps` today ends up in both sets.
    if (isToday(Date.parse(reviewedAt))) (reps === 1 ? studied : reviewed).add(identityId)
  }
  return { studied, reviewed }
}

const isRecall = (fact: string) => fact === 'recall_pass' || fact === 'recall_fail'
