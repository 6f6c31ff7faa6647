import { useMemo } from 'react'
import { LearnBatchBoundaryCard } from '@/feed/cards/LearnBatchBoundaryCard'
import {
  DEFAULT_EXTRA_NEW_BATCH_SIZE,
  type LearnBatchActionId,
} from '@/feed/cards/resolveLearnBatchBoundary'
import { NO_BOOKS, useLearningGrowth } from '@/learning/growth/useLearningGrowth'
import { batchCounts } from '../counts/batchCounts'
import { learnBatchBoundaryInput } from '../counts/closingPages'
import { HEADER_CAPSULE } from '../headerCapsule'
import type { LearningPagerInputs } from '../LearningPagerInputs'
import { useCueFeedback } from '../useCueFeedback'
import type { FeedHeader } from '../useFeedHeader'
import type { LearnView } from '../useLearnView'

type BoundaryEntryProps = { inputs: LearningPagerInputs; view: LearnView; header: FeedHeader }

/** The page at the end of a batch, with its figures and with what its actions do. */
export function BoundaryEntry({ inputs, view, header }: BoundaryEntryProps) {
  const { flow, userId, spaceId, visible, onRecallStart } = inputs
  const growth = useLearningGrowth(userId, spaceId, NO_BOOKS, visible).data
  const { todayNewCount, dailyNewGoal, reviewDueTotal, bookTitle } = header
  const { batchStartIndex = 0, extraBatchIndex = 0 } =
    flow.state.status === 'active' ? flow.state : {}
  const { entries } = view.snapshot
  const batch = useMemo(
    () => batchCounts(entries.slice(batchStartIndex)),
    [entries, batchStartIndex],
  )
  const input = useMemo(
    () =>
      learnBatchBoundaryInput({
        batch,
        todayNewCount,
        dailyNewGoal,
        reviewDueTotal,
        extraBatchIndex,
        bookTitle,
        growth,
      }),
    [batch, todayNewCount, dailyNewGoal, reviewDueTotal, extraBatchIndex, bookTitle, growth],
  )

  const act = (action: LearnBatchActionId) => {
    if (action === 'start_review') onRecallStart?.(header.nextReviewLimit)
    else if (action !== 'resume_unwatched')
      void flow.startExtraNewBatch(DEFAULT_EXTRA_NEW_BATCH_SIZE)
    else if (batch.firstSkippedStepId) view.selectClip(batch.firstSkippedStepId)
  }
  return (
    <LearnBatchBoundaryCard
      input={input}
      headerLeading={HEADER_CAPSULE}
      playEntryCue={view.boundaryShown}
      onScreen={visible && view.boundaryShown}
      onAction={act}
      onCueFeedback={useCueFeedback(visible)}
    />
  )
}
