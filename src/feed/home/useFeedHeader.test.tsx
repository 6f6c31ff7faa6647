// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { loadDailyStudyProgress, type DailyStudyProgress } from '@/learning/progress/dailyProgress'
import { eventually, setUpLearners, type Learner } from '@/learning/progress/learner.fixture'
import { saveLearningEvent } from '@/learning/progress/learningEvents'
import { prepareRecallSession } from '@/learning/recall/prepareRecallSession'
import type { RecallSession } from '@/learning/recall/recallSession'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { markFirstFrame } from '@/lib/startup/startupMilestones'
import type { LearningPagerInputs } from './LearningPagerInputs'
import { useFeedHeader } from './useFeedHeader'

const learners = setUpLearners()

function showHeader({ userId, space: spaceId }: Learner, dailyProgress: DailyStudyProgress) {
  return renderHook(
    (recallSession: RecallSession | null) => {
      const recallRequest = recallSession && { id: 'round', limit: 4 }
      const inputs = { userId, spaceId, dailyProgress, recallRequest, visible: true }
      return useFeedHeader(
        { ...inputs, selectedBooks: [], flow: {} } as unknown as LearningPagerInputs,
        { onSheetChange() {}, recallSession },
      )
    },
    {
      initialProps: null as RecallSession | null,
      wrapper: ({ children }) => (
        <QueryClientProvider client={getSessionQueryClient()}>{children}</QueryClientProvider>
      ),
    },
  )
}

it('offers no word again that was known in the review that has just ended', async () => {
  const learner = await learners.signIn({ history: { words: 6, days: 1 } })
  const session = await prepareRecallSession(learner.space, new AbortController().signal, 4)
  const responses = session.items.map(() => ({ recalled: true, at: new Date().toISOString() }))

  const progress = await loadDailyStudyProgress(learner.space)
  const { result, rerender } = showHeader(learner, progress)
  await eventually(() => expect(result.current.dueReviewCount).toBe(6))
  rerender({ ...session, responses })
  rerender(null)
  expect(result.current.dueReviewCount).toBe(2)
})

it('counts a new word among the reviews, but offers none, before the server has heard of it', async () => {
  const learner = await learners.signIn()
  const { books, clips } = loadContent()
  await saveLearningEvent(learner.space, {
    eventId: crypto.randomUUID(),
    identityId: books[0]!.wordIds[0]!,
    clipId: clips[0]!.id,
    resolution: { action: 'advance_no_question', watchCompletion: 'ended' },
    reviewedAt: new Date().toISOString(),
  })
  markFirstFrame()
  const { result } = showHeader(learner, await loadDailyStudyProgress(learner.space))
  await eventually(() =>
    expect(result.current).toMatchObject({ reviewDueTotal: 1, dueReviewCount: 0 }),
  )
})

it('has no word left to learn for whoever wants no new ones', async () => {
  const learner = await learners.signIn()
  const progress = await loadDailyStudyProgress(learner.space)
  const { result } = showHeader(learner, { ...progress, target: 0 })
  expect(result.current.capsule.newWordsLeft).toBe(0)
})
