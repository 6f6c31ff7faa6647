import type { RecallMilestoneBook } from '@/feed/cards/RecallMilestoneCompletion'
import {
  DEFAULT_EXTRA_NEW_BATCH_SIZE,
  type LearnBatchBoundaryInput,
} from '@/feed/cards/resolveLearnBatchBoundary'
import type { NewWordSupply } from '@/feed/cards/learnBatchPage'
import { t } from '@/i18n/translator'
import { newlyMastered, type RecallRoundResult } from '@/learning/recall/recallRoundResults'
import type { BatchCounts } from './batchCounts'
import type { BookWords } from './bookWords'

type BoundarySources = {
  batch: BatchCounts
  todayNewCount: number
  dailyNewGoal: number
  /** Words that can be reviewed now. */
  dueReviewCount: number
  /** With those that were reviewed today, once it is known. */
  reviewDueTotal?: number
  extraBatchIndex: number
  bookTitle: string
  /** The reviews of the next days, today first. */
  forecast?: readonly { dueCount: number }[]
  /** With those of this batch. */
  words?: BookWords
}

/** How far a book seems to go on while its size isn't known. */
const WORDS_AHEAD = 40
const MILESTONES = [10, 25, 50, 100, 150, 200, 300, 500, 1000]

/** The figures from which `learnBatchPage` makes its words. Nothing is decided here. */
export function learnBatchBoundaryInput(sources: BoundarySources): LearnBatchBoundaryInput {
  const { batch, todayNewCount, dailyNewGoal, dueReviewCount, extraBatchIndex } = sources
  const { size, completed, enrolled } = batch.size > 0 ? batch : dayAsBatch(sources)
  const [today, tomorrow, dayAfter] = sources.forecast ?? []
  return {
    // A finished batch is what it has brought: a word that was known already isn't new.
    batchSize: batch.size > 0 && batch.skipped === 0 ? enrolled : size,
    batchCompletedCount: completed,
    batchSkippedCount: batch.skipped,
    batchEnrolledCount: enrolled,
    todayNewCount,
    dailyNewGoal,
    dueReviewCount,
    extraBatchSize: DEFAULT_EXTRA_NEW_BATCH_SIZE,
    extraBatchIndex,
    book: { bookTitle: sources.bookTitle, ...bookCounts(sources, enrolled) },
    forecastDays: today &&
      tomorrow &&
      dayAfter && [
        { label: t('今天'), count: Math.max(dueReviewCount, today.dueCount), highlight: true },
        { label: t('明天'), count: tomorrow.dueCount, highlight: false },
        { label: t('后天'), count: dayAfter.dueCount, highlight: false },
      ],
  }
}

type NewWords = {
  /** Words of the books that weren't learned yet, once it is known. */
  pending?: number
  /** How many of these words are in the feed already. */
  unwatched: number
  outOfNewWords?: boolean
}

export function newWordSupply({ pending, unwatched, outOfNewWords }: NewWords): NewWordSupply {
  if (pending === 0) return 'book ended'
  return outOfNewWords || (pending ?? Infinity) <= unwatched ? 'none for now' : 'available'
}

export function recallMilestoneBook(
  results: readonly Pick<RecallRoundResult, 'stepOutcome' | 'wasMastered'>[],
  { bookTitle, words }: Pick<BoundarySources, 'bookTitle' | 'words'>,
): RecallMilestoneBook {
  const graduated = newlyMastered(results)
  const { mastered, solid, consolidating, fresh, total } = words ?? guessedWords(0, graduated)
  return {
    bookTitle,
    totalWords: total,
    isTotalKnown: !!words,
    masteredBefore: Math.max(0, mastered - graduated),
    masteredAfter: mastered,
    solidCount: solid,
    familiarCount: consolidating,
    initialCount: fresh,
    nextMilestone:
      MILESTONES.find((milestone) => milestone > mastered) ?? Math.ceil((mastered + 1) / 100) * 100,
  }
}

/**
 * A feed that opens with nothing left to learn sums up the day instead. That may be less than the
 * goal: the books can run out of words.
 */
function dayAsBatch({ dailyNewGoal, todayNewCount, reviewDueTotal = Infinity }: BoundarySources) {
  const size = Math.min(dailyNewGoal, todayNewCount)
  return { size, completed: size, enrolled: Math.min(size, reviewDueTotal) }
}

function bookCounts({ batch, todayNewCount, words }: BoundarySources, enrolled: number) {
  const { mastered, solid, consolidating, fresh, total } =
    words ?? guessedWords(Math.max(todayNewCount, batch.enrolled))
  return {
    masteredCount: mastered,
    solidCount: solid,
    consolidatingCount: consolidating,
    initialBefore: Math.max(0, fresh - enrolled),
    initialAfter: fresh,
    totalWords: total,
    isTotalKnown: !!words,
  }
}

/** For a device that has no list of the words yet. */
const guessedWords = (fresh: number, mastered = 0): Omit<BookWords, 'pending'> => ({
  mastered,
  solid: 0,
  consolidating: 0,
  fresh,
  total: mastered + fresh + WORDS_AHEAD,
})
