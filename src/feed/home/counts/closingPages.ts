import type { RecallMilestoneBook } from '@/feed/cards/RecallMilestoneCompletion'
import {
  DEFAULT_EXTRA_NEW_BATCH_SIZE,
  type LearnBatchBoundaryInput,
} from '@/feed/cards/resolveLearnBatchBoundary'
import type { NewWordSupply } from '@/feed/cards/learnBatchPage'
import { t } from '@/i18n/translator'
import { countProgress, type ProgressCount } from '@/learning/study/countProgress'
import { newlyMastered, type RecallRoundResult } from '@/learning/recall/recallRoundResults'
import { isInABook } from '@/learning/study/reads/studyFilters'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { asUuid } from '@/lib/ids/publicIds'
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
  /** Words that can be reviewed now. */
  dueReviewCount: number
  extraBatchIndex: number
  bookTitle: string
  growth?: GrowthFigures | null
  /** The words of the chosen books, with those of this batch. */
  words?: ProgressCount
}

/** How far a book seems to go on while its size isn't known. */
const WORDS_AHEAD = 40
const MILESTONES = [10, 25, 50, 100, 150, 200, 300, 500, 1000]

/** The figures from which `learnBatchPage` makes its words. Nothing is decided here. */
export function learnBatchBoundaryInput(sources: BoundarySources): LearnBatchBoundaryInput {
  const { batch, todayNewCount, dailyNewGoal, dueReviewCount, extraBatchIndex, growth } = sources
  const { size, completed, enrolled } = batch.size > 0 ? batch : dayAsBatch(sources)
  const [today, tomorrow, dayAfter] = growth?.forecast ?? []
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

/**
 * How far the learner is with the words of the books. The vocabulary hears of the last words, whose
 * target ids are given, a moment later than the page that closes their batch.
 */
export function latestProgress(
  vocabulary: readonly StudyWord[],
  met: readonly string[],
): ProgressCount {
  const latest = new Set(met.map((targetId) => asUuid('tgt_', targetId)))
  const words = vocabulary.filter(isInABook).map(({ id, status }) => ({
    id,
    status: status === 'pending' && latest.has(id) ? 'learned' : status,
  }))
  return countProgress(words)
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
  { bookTitle, growth, words }: Pick<BoundarySources, 'bookTitle' | 'growth' | 'words'>,
): RecallMilestoneBook {
  const { mastered = 0, solid = 0, consolidating = 0, fresh = 0 } = growth?.memory ?? {}
  const masteredAfter = mastered + newlyMastered(results)
  const learned = masteredAfter + solid + consolidating + fresh
  return {
    bookTitle,
    totalWords: Math.max(learned, words?.total ?? learned + WORDS_AHEAD),
    isTotalKnown: !!words,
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
function dayAsBatch({ dailyNewGoal, todayNewCount, dueReviewCount }: BoundarySources) {
  const size = Math.min(dailyNewGoal, todayNewCount)
  return { size, completed: size, enrolled: Math.min(size, dueReviewCount) }
}

function bookCounts({ batch, todayNewCount, growth, words }: BoundarySources, enrolled: number) {
  const { mastered = 0, solid = 0, consolidating = 0 } = growth?.memory ?? {}
  if (!words) {
    const fresh = Math.max(growth?.memory.fresh ?? todayNewCount, batch.enrolled)
    return {
      masteredCount: mastered,
      solidCount: solid,
      consolidatingCount: consolidating,
      initialBefore: Math.max(0, fresh - enrolled),
      initialAfter: fresh,
      totalWords: mastered + solid + consolidating + fresh + WORDS_AHEAD,
      isTotalKnown: false,
    }
  }
  const { learning } = words
  // The growth counts the words of every book that was ever studied. The newest are of this one.
  const older = learning - Math.min(growth?.memory.fresh ?? 0, learning)
  const solidCount = Math.min(solid, older)
  const consolidatingCount = Math.min(consolidating, older - solidCount)
  const initialAfter = learning - solidCount - consolidatingCount
  return {
    masteredCount: words.mastered,
    solidCount,
    consolidatingCount,
    initialBefore: Math.max(0, initialAfter - enrolled),
    initialAfter,
    totalWords: words.total,
  }
}
