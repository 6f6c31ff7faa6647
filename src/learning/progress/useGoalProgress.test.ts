// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { captureHaptics } from '@/ui/haptics'
import { loadDailyStudyProgress } from './dailyProgress'
import { beginGoalFeedback } from './goalFeedback'
import { setUpLearners } from './learner.fixture'
import { saveLearningEvent } from './learningEvents'
import { useGoalProgress } from './useGoalProgress'

const learners = setUpLearners()

// `daily` is read once, before the review, and never again. A count above 0 can therefore come
// only from the feedback receipt.
it('shows a raised count ahead of the read, for the same goal and until the feed is left', async () => {
  const { userId, space, atEnd } = await learners.signIn()
  const daily = await loadDailyStudyProgress(space)
  const { result, rerender, unmount } = renderHook(
    (props) => useGoalProgress(userId, space, props.daily, props.active),
    { initialProps: { daily, active: true } },
  )
  atEnd(unmount)

  // Feedback begins before the event is saved and finishes after it, so that the review falls in
  // between.
  const finish = await beginGoalFeedback(userId, space, captureHaptics())
  await saveLearningEvent(space, {
    eventId: crypto.randomUUID(),
    identityId: crypto.randomUUID(),
    clipId: crypto.randomUUID(),
    resolution: { action: 'advance_no_question', watchCompletion: 'ended' },
    reviewedAt: new Date().toISOString(),
  })
  await act(finish)
  const { progress, cue, onConsumeCue } = result.current
  // One of a target of ten gives the ratio 0.1.
  expect(progress).toMatchObject({ count: 1, ratio: 0.1 })
  // A cue can be consumed once; the second call with the same id is refused.
  expect([onConsumeCue(cue!.id), onConsumeCue(cue!.id)]).toEqual([true, false])

  const withoutCue = { progress: { count: 0 }, cue: null }
  // Another target makes another goal, so the receipt no longer fits.
  rerender({ daily: { ...daily, target: 5 }, active: true })
  expect(result.current).toMatchObject(withoutCue)
  // The first goal is back, so only the clearing on leaving keeps the old receipt away.
  rerender({ daily, active: false })
  rerender({ daily, active: true })
  expect(result.current).toMatchObject(withoutCue)
})
