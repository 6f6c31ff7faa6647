import { RecallMilestoneCompletion } from '@/feed/cards/RecallMilestoneCompletion'
import type { RecallRoundResult } from '@/learning/recall/recallRoundResults'
import { recallMilestoneBook } from '../counts/closingPages'
import { HEADER_CAPSULE } from '../headerCapsule'
import type { LearningPagerInputs } from '../LearningPagerInputs'
import { useBookWords } from '../useBookWords'
import { useCueFeedback } from '../useCueFeedback'
import type { FeedHeader } from '../useFeedHeader'

type RecallCompletionEntryProps = {
  inputs: LearningPagerInputs
  header: FeedHeader
  results: readonly RecallRoundResult[]
}

/** The page at the end of a round of review. Its action leads back to the clips. */
export function RecallCompletionEntry({ inputs, header, results }: RecallCompletionEntryProps) {
  const latest = { met: header.awaitedIds, results }
  const words = useBookWords(inputs.spaceId, latest, inputs.visible)
  return (
    <RecallMilestoneCompletion
      results={results}
      book={recallMilestoneBook(results, { bookTitle: header.bookTitle, words })}
      headerLeading={HEADER_CAPSULE}
      onScreen={inputs.visible}
      onRestart={inputs.onRecallExit}
      onCueFeedback={useCueFeedback(inputs.visible)}
    />
  )
}
