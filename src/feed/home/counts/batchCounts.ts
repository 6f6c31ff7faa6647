import type { StreamEntry } from '@/learning/session/sessionState'

/** In words. */
export type BatchCounts = {
  size: number
  /** Watched, or marked as known. */
  completed: number
  /** Watched, and so coming up for review. A word that is known isn't. */
  enrolled: number
  skipped: number
  firstSkippedStepId: string | null
}

export type CountedPage = Pick<StreamEntry, 'watchedToEnd' | 'reviewStatus'> & {
  step: { stepId: string; target: { targetId: string } }
}

export function batchCounts(pages: readonly CountedPage[]): BatchCounts {
  const words = new Map<string, { stepId: string; enrolled: boolean; known: boolean }>()
  for (const { step, watchedToEnd, reviewStatus } of pages) {
    const { stepId, target } = step
    const word = words.get(target.targetId) ?? { stepId, enrolled: false, known: false }
    word.enrolled ||= watchedToEnd || reviewStatus === 'pending' || reviewStatus === 'committed'
    word.known ||= reviewStatus === 'skipped'
    words.set(target.targetId, word)
  }
  const all = [...words.values()]
  const unfinished = all.filter(({ enrolled, known }) => !enrolled && !known)
  return {
    size: all.length,
    completed: all.length - unfinished.length,
    enrolled: all.filter(({ enrolled, known }) => enrolled && !known).length,
    skipped: unfinished.length,
    firstSkippedStepId: unfinished[0]?.stepId ?? null,
  }
}
