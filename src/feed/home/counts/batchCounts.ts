import type { StreamEntry } from '@/learning/session/sessionState'

/** In words. */
export type BatchCounts = {
  size: number
  /** Watched, or marked as known. */
  completed: number
  /** Watched, and so coming up for review. A word that is known isn't. */
  enrolled: number
  /** Watched, and so among the day's new words. One that is marked as known afterwards stays there. */
  learnedToday: number
  skipped: number
  firstSkippedStepId: string | null
}

export type CountedPage = Pick<StreamEntry, 'watchedToEnd' | 'reviewStatus'> & {
  step: { stepId: string; target: { targetId: string } }
}

export function batchCounts(pages: readonly CountedPage[]): BatchCounts {
  const all = wordsOf(pages)
  const unfinished = all.filter(({ learned, known }) => !learned && !known)
  return {
    size: all.length,
    completed: all.length - unfinished.length,
    enrolled: all.filter(isEnrolled).length,
    learnedToday: all.filter(({ learned }) => learned).length,
    skipped: unfinished.length,
    firstSkippedStepId: unfinished[0]?.stepId ?? null,
  }
}

/** The target ids of the words that `enrolled` counts. */
export const enrolledWords = (pages: readonly CountedPage[]): string[] =>
  wordsOf(pages)
    .filter(isEnrolled)
    .map(({ targetId }) => targetId)

type CountedWord = { targetId: string; stepId: string; learned: boolean; known: boolean }

const isEnrolled = ({ learned, known }: CountedWord) => learned && !known

function wordsOf(pages: readonly CountedPage[]): CountedWord[] {
  const words = new Map<string, CountedWord>()
  for (const { step, watchedToEnd, reviewStatus } of pages) {
    const { stepId, target } = step
    const { targetId } = target
    const word = words.get(targetId) ?? { targetId, stepId, learned: false, known: false }
    const isMarked = reviewStatus === 'skipped'
    word.learned ||=
      (watchedToEnd && !isMarked) || reviewStatus === 'pending' || reviewStatus === 'committed'
    word.known ||= isMarked
    words.set(targetId, word)
  }
  return [...words.values()]
}
