import type { RecallMilestoneBook } from '@/feed/cards/RecallMilestoneCompletion'
import {
  DEFAULT_EXTRA_NEW_BATCH_SIZE,
  type LearnBatchBoundaryInput,
} from '@/feed/cards/resolveLearnBatchBoundary'
import { t } from '@/i18n/translator'
import type { RecallRoundResult } from '@/learning/recall/feed/recallRoundResults'
import type { BatchCounts } from './batchCounts'

/** As much of the learner's growth as the closing pages show. */
export type GrowthFigures = {
  memory: { mastered: number; solid: number; consolidating: number; fresh: number }
  /** Today first. */
  forecast: readonly { dueCount: number }[]
}

type BoundarySources = {
  batch: BatchCounts
  todayNewCount: number
  dailyNewGoal: number
  reviewDueTotal: number
  extraBatchIndex: number
  bookTitle: string
  growth?: GrowthFigures | null
}

/** The book's bar always shows some way still to go. */
const WORDS_AHEAD = 40
const MILESTONES = [10, 25, 50, 100, 150, 200, 300, 500, 1000]

export function learnBatchBoundaryInput(sources: BoundarySources): LearnBatchBoundaryInput {
  const { batch, todayNewCount, dailyNewGoal, reviewDueTotal, extraBatchIndex, growth } = sources
  const { size, completed, enrolled } = batch.size > 0 ? batch : dayAsBatch(sources)
  const { mastered = 0, solid = 0, consolidating = 0 } = growth?.memory ?? {}
  const fresh = growth?.memory.fresh ?? Math.max(batch.enrolled, todayNewCount)
  const [today, tomorrow, dayAfter] = growth?.forecast ?? []
  return {
    batchSize: size,
    batchCompletedCount: completed,
    batchSkippedCount: batch.skipped,
    batchEnrolledCount: enrolled,
    todayNewCount,
    dailyNewGoal,
    dueReviewCount: reviewDueTotal,
    extraBatchSize: DEFAULT_EXTRA_NEW_BATCH_SIZE,
    extraBatchIndex,
    book: {
      bookTitle: sources.bookTitle,
      totalWords: mastered + solid + consolidating + fresh + WORDS_AHEAD,
      masteredCount: mastered,
      solidCount: solid,
      consolidatingCount: consolidating,
      initialBefore: Math.max(0, fresh - enrolled),
      initialAfter: fresh,
    },
    forecastDays: today &&
      tomorrow &&
      dayAfter && [
        { label: t('今天'), count: Math.max(reviewDueTotal, today.dueCount), highlight: true },
        { label: t('明天'), count: tomorrow.dueCount, highlight: false },
        { label: t('后天'), count: dayAfter.dueCount, highlight: false },
      ],
  }
}

export function recallMilestoneBook(
  results: readonly Pick<RecallRoundResult, 'stepOutcome' | 'wasMastered'>[],
  { bookTitle, growth }: Pick<BoundarySources, 'bookTitle' | 'growth'>,
): RecallMilestoneBook {
  const { mastered = 0, solid = 0, consolidating = 0, fresh = 0 } = growth?.memory ?? {}
  const gained = results.filter(
    ({ stepOutcome, wasMastered }) => stepOutcome.kind === 'graduated' && !wasMastered,
  )
  const masteredAfter = mastered + gained.length
  return {
    bookTitle,
    totalWords: masteredAfter + solid + consolidating + fresh + WORDS_AHEAD,
    masteredBefore: mastered,
    masteredAfter,
    solidCount: solid,
    familiarCount: consolidating,
    initialCount: fresh,
    nextMilestone:
      MILESTONES.find((milestone) => milestone > masteredAfter) ??
      Math.ceil((masteredAfter + 1) / 100) * 100,
  }
}

/**
 * A feed that opens with nothing left to learn sums up the day instead. That may be less than the
 * goal: the books can run out of words.
 */
function dayAsBatch({ dailyNewGoal, todayNewCount, reviewDueTotal }: BoundarySources) {
  const size = Math.min(dailyNewGoal, todayNewCount)
  return { size, completed: size, enrolled: Math.min(size, reviewDueTotal) }
}
