import { RecallMilestoneCompletion } from '@/feed/cards/RecallMilestoneCompletion'
import type { RecallRoundResult } from '@/learning/recall/feed/recallRoundResults'
import { recallMilestoneBook } from '../counts/closingPages'
import type { LearningPagerInputs } from '../LearningPagerInputs'
import { useCueFeedback } from '../useCueFeedback'
import type { FeedHeader } from '../useFeedHeader'

type RecallCompletionEntryProps = {
  inputs: LearningPagerInputs
  header: FeedHeader
  results: readonly RecallRoundResult[]
}

/** The page at the end of a round of review. Its action leads back to the clips. */
export function RecallCompletionEntry({ inputs, header, results }: RecallCompletionEntryProps) {
  return (
    <RecallMilestoneCompletion
      results={results}
      book={recallMilestoneBook(results, { bookTitle: header.bookTitle })}
      headerLeading={header.capsule}
      onRestart={inputs.onRecallExit}
      onCueFeedback={useCueFeedback(inputs.visible)}
    />
  )
}
