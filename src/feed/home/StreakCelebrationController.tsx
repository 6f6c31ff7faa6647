import { useEffect } from 'react'
import { useLearningStreak } from '@/learning/app/AuxiliaryData'
import { invalidateReads, PROGRESS_READS } from '@/learning/progress/invalidateReads'
import type { LearningDay } from '@/learning/progress/learningDay'
import { markRecallInvitation } from '@/learning/recall/recallEntry'
import { useStreakFeedback } from '@/learning/streak/useStreakFeedback'
import { StreakFeedback } from '@/profile/streak/StreakFeedback'
import { useCourseSoundCue } from '@/ui/useCourseSoundCue'
import type { LearningPagerInputs } from './LearningPagerInputs'
import type { FeedHeader } from './useFeedHeader'
import type { LearnView } from './useLearnView'

type StreakCelebrationProps = {
  inputs: LearningPagerInputs
  view: LearnView
  header: FeedHeader
  /** The learner is swiping, or has a sheet or a menu open. */
  busy: boolean
  /** The feed stands still under the sheet. */
  onShowingChange: (showing: boolean) => void
}

/** Celebrates the day's goal once, and invites to the review. */
export function StreakCelebrationController(props: StreakCelebrationProps) {
  const { inputs, view, header, busy, onShowingChange } = props
  const { flow, userId, spaceId, visible, recallRequest, onRecallStart } = inputs
  const { invite = false, available = 0 } = header.recallEntry ?? {}
  const streak = useLearningStreak()
  const selectedClip = view.entryById.get(view.selectedPageId)

  const { notice, close } = useStreakFeedback({
    data: streak.data,
    pending: streak.pending || invite,
    active: visible && recallRequest === null && flow.state.status === 'active',
    blocked: busy || view.opening || (selectedClip !== undefined && !selectedClip.firstFrameReady),
    acknowledge(day) {
      streak.dismiss(day)
      if (userId) markInvited(userId, spaceId, day)
    },
  })
  const showing = notice !== null
  useEffect(() => onShowingChange(showing), [showing, onShowingChange])

  const stage = notice?.data.stage
  const playCue = useCourseSoundCue(showing)
  useEffect(() => {
    if (stage) playCue(stage === 'first' || stage === 'daily' ? 'today' : 'milestone')
  }, [stage, playCue])

  const review = () => {
    close()
    onRecallStart?.(header.nextReviewLimit)
  }
  return (
    <StreakFeedback
      data={notice?.data ?? null}
      visible={showing}
      reviewAvailable={available > 0}
      onClose={close}
      onReview={onRecallStart && review}
    />
  )
}

function markInvited(userId: string, spaceId: string, day: LearningDay): void {
  markRecallInvitation(userId, spaceId, day).then(
    () => invalidateReads({ anywhere: [PROGRESS_READS.recallEntry] }),
    () => {}, // at worst the learner is invited once more
  )
}
