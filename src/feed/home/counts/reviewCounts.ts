import type { RecallSession } from '@/learning/recall/recallSession'
import { asUuid } from '@/lib/ids/publicIds'

export type ReviewCounts = {
  reviewDone: number
  /** With the words that are done. */
  reviewDueTotal: number
  /** The same, as far as the cap lets. */
  effectiveReviewTarget: number
  /** For the next round. Null stands for no limit. */
  nextReviewLimit: number | null
}

type Sources = {
  reviewedTodayIds: readonly string[]
  /** Words that were ready for review when it was last asked. */
  available: number
  /** Reviewed, and available all the same. */
  missedTodayIds?: readonly string[]
  reviewCap: number | null
  /** The round that is under way. */
  session?: Pick<RecallSession, 'items' | 'responses'> | null
}

export function reviewCounts({
  reviewedTodayIds,
  available,
  missedTodayIds = [],
  reviewCap,
  session,
}: Sources): ReviewCounts {
  // A word that is asked again counts by its last question.
  const passedByWord = new Map(
    session?.items.map(({ card: { identity } }, index) => [
      asUuid('idn_', identity.identityId) ?? identity.identityId,
      session.responses[index]?.recalled === true,
    ]),
  )
  const done = new Set(reviewedTodayIds.filter((word) => !missedTodayIds.includes(word)))
  let passed = 0
  for (const [word, isPassed] of passedByWord) {
    if (isPassed) {
      done.add(word)
      passed += 1
    } else done.delete(word)
  }

  const reviewDone = done.size
  const reviewDueTotal = reviewDone + Math.max(passedByWord.size, available) - passed
  const effectiveReviewTarget = Math.min(reviewDueTotal, reviewCap ?? Infinity)
  const left = effectiveReviewTarget - reviewDone
  // Once the day's cap is used up, another round may take a whole cap again.
  const nextReviewLimit = reviewCap !== null && left > 0 ? left : reviewCap
  return { reviewDone, reviewDueTotal, effectiveReviewTarget, nextReviewLimit }
}
