import { useMemo } from 'react'
import { LearnBatchBoundaryCard } from '@/feed/cards/LearnBatchBoundaryCard'
import type { LearnBatchPageActionId } from '@/feed/cards/learnBatchPage'
import { DEFAULT_EXTRA_NEW_BATCH_SIZE } from '@/feed/cards/resolveLearnBatchBoundary'
import { NO_BOOKS, useLearningGrowth } from '@/learning/growth/useLearningGrowth'
import type { StreamEntry } from '@/learning/session/sessionState'
import { batchCounts, enrolledWords } from '../counts/batchCounts'
import { learnBatchBoundaryInput, newWordSupply } from '../counts/closingPages'
import { HEADER_CAPSULE } from '../headerCapsule'
import type { LearningPagerInputs } from '../LearningPagerInputs'
import { useBookWords } from '../useBookWords'
import { useCueFeedback } from '../useCueFeedback'
import type { FeedHeader } from '../useFeedHeader'
import type { LearnView } from '../useLearnView'

type BoundaryEntryProps = {
  inputs: LearningPagerInputs
  view: LearnView
  header: FeedHeader
  refusedSwipes?: number
}

/** The page at the end of a batch, with its figures and with what its actions do. */
export function BoundaryEntry(props: BoundaryEntryProps) {
  const { inputs, view, header } = props
  const { flow, userId, spaceId, visible, onRecallStart } = inputs
  const growth = useLearningGrowth(userId, spaceId, NO_BOOKS, visible).data
  const { todayNewCount, dailyNewGoal, dueReviewCount, reviewsKnown, bookTitle, awaitedIds } =
    header
  const {
    batchStartIndex = 0,
    extraBatchIndex = 0,
    outOfNewWords,
  } = flow.state.status === 'active' ? flow.state : {}
  const { entries } = view.snapshot
  const { batch, unwatched, met } = useMemo(() => {
    const isNew = ({ isNewWord }: StreamEntry) => isNewWord
    const pages = entries.filter(isNew)
    return {
      batch: batchCounts(entries.slice(batchStartIndex).filter(isNew)),
      unwatched: batchCounts(pages).skipped,
      met: [...enrolledWords(pages), ...awaitedIds],
    }
  }, [entries, batchStartIndex, awaitedIds])
  const words = useBookWords(spaceId, { met }, visible && view.boundaryShown)
  const newWords = newWordSupply({ pending: words?.pending, unwatched, outOfNewWords })
  const figures = learnBatchBoundaryInput({
    batch,
    todayNewCount,
    dailyNewGoal,
    dueReviewCount,
    reviewDueTotal: header.reviewDueTotal,
    extraBatchIndex,
    bookTitle,
    forecast: growth?.forecast,
    words,
  })

  const startExtraBatch = () => void flow.startExtraNewBatch(DEFAULT_EXTRA_NEW_BATCH_SIZE)
  const actions: Record<LearnBatchPageActionId, () => void> = {
    start_review: () => onRecallStart?.(header.nextReviewLimit),
    choose_books: () => inputs.onOpenBooks?.(),
    resume_unwatched: () => batch.firstSkippedStepId && view.selectClip(batch.firstSkippedStepId),
    replace_batch: startExtraBatch,
    extra_new: startExtraBatch,
  }

  return (
    <LearnBatchBoundaryCard
      input={{
        ...figures,
        newWords,
        learnedToday: batch.learnedToday,
        reviewsKnown,
        reviewLimit: header.nextReviewLimit,
      }}
      headerLeading={HEADER_CAPSULE}
      playEntryCue={view.boundaryShown}
      onScreen={visible && view.boundaryShown}
      overscrollBounceNonce={props.refusedSwipes}
      onAction={(id) => actions[id]()}
      onCueFeedback={useCueFeedback(visible)}
    />
  )
}
