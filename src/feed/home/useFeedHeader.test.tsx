// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { loadDailyStudyProgress } from '@/learning/progress/dailyProgress'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { prepareRecallSession } from '@/learning/recall/prepareRecallSession'
import type { RecallSession } from '@/learning/recall/recallSession'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import type { LearningPagerInputs } from './LearningPagerInputs'
import { useFeedHeader } from './useFeedHeader'

const learners = setUpLearners()

it('offers no word again that was known in the review that has just ended', async () => {
  const { userId, space: spaceId } = await learners.signIn({ history: { words: 6, days: 1 } })
  const dailyProgress = await loadDailyStudyProgress(spaceId)
  const session = await prepareRecallSession(spaceId, new AbortController().signal, 4)
  const responses = session.items.map(() => ({ recalled: true, at: new Date().toISOString() }))

  const { result, rerender } = renderHook(
    (recallSession: RecallSession | null) => {
      const recallRequest = recallSession && { id: 'round', limit: 4 }
      const inputs = { userId, spaceId, dailyProgress, recallRequest, visible: true }
      return useFeedHeader(
        { ...inputs, selectedBooks: [], flow: {} } as unknown as LearningPagerInputs,
        { onSheetChange() {}, recallSession },
      ).dueReviewCount
    },
    {
      initialProps: null as RecallSession | null,
      wrapper: ({ children }) => (
        <QueryClientProvider client={getSessionQueryClient()}>{children}</QueryClientProvider>
      ),
    },
  )
  await eventually(() => expect(result.current).toBe(6))
  rerender({ ...session, responses })
  rerender(null)
  expect(result.current).toBe(2)
})
