import { RecallMilestoneCompletion } from '@/feed/cards/RecallMilestoneCompletion'
import type { RecallRoundResult } from '@/learning/recall/recallRoundResults'
import { useStudySummary } from '@/learning/study/reads/useStudySummary'
import { recallMilestoneBook, type GrowthFigures } from '../counts/closingPages'
import { HEADER_CAPSULE } from '../headerCapsule'
import type { LearningPagerInputs } from '../LearningPagerInputs'
import { useCueFeedback } from '../useCueFeedback'
import type { FeedHeader } from '../useFeedHeader'

type RecallCompletionEntryProps = {
  inputs: LearningPagerInputs
  header: FeedHeader
  results: readonly RecallRoundResult[]
  growth: GrowthFigures | null
}

/** The page at the end of a round of review. Its action leads back to the clips. */
export function RecallCompletionEntry({
  inputs,
  header,
  results,
  growth,
}: RecallCompletionEntryProps) {
  const words = useStudySummary(inputs.spaceId, inputs.visible).data?.space
  return (
    <RecallMilestoneCompletion
      results={results}
      book={recallMilestoneBook(results, { bookTitle: header.bookTitle, growth, words })}
      headerLeading={HEADER_CAPSULE}
      onScreen={inputs.visible}
      onRestart={inputs.onRecallExit}
      onCueFeedback={useCueFeedback(inputs.visible)}
    />
  )
}
