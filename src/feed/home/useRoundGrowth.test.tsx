// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { askedTier } from '@/learning/recall/memoryTier'
import { prepareRecallSession } from '@/learning/recall/prepareRecallSession'
import { recordRecallAnswer } from '@/learning/recall/recallAnswers'
import type { RecallResponse } from '@/learning/recall/recallSession'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { observeWebAccountSnapshots } from '@/lib/query/webAccountSnapshot'
import { useRoundGrowth } from './useRoundGrowth'

const learners = setUpLearners()

// The responses passed to the hook decide whether its mastered figure is held. With none it
// follows the server; with one it stays at `before.mastered` although `solid` falls by one, which
// shows that the new data has arrived. Emptying them again lets the figure go up by one.
it('leaves out the words that the round has mastered, which its results add', async () => {
  const learner = await learners.signIn({ history: { words: 8, days: 20 } })
  const { userId, space: spaceId } = learner
  learner.atEnd(observeWebAccountSnapshots(getSessionQueryClient()))
  const { items } = await prepareRecallSession(spaceId, new AbortController().signal, null)
  const solid = items.find(({ card }) => askedTier(card.identity) === 3)!
  const { result, rerender, unmount } = renderHook(
    (responses: RecallResponse[]) =>
      useRoundGrowth({ userId, spaceId, visible: true }, { responses })?.memory,
    {
      initialProps: [] as RecallResponse[],
      // This is the client that the snapshot observer was given above, so both work on one cache.
      wrapper: (props) => <QueryClientProvider client={getSessionQueryClient()} {...props} />,
    },
  )
  learner.atEnd(unmount)
  await eventually(() => expect(result.current).toBeDefined())
  const before = result.current!

  // The order matters from here on: the hook must see the response before the upload. Uploaded
  // first, the raised count could be taken as the figure to hold, and the check on `mastered`
  // would fail.
  const response = { recalled: true, at: new Date().toISOString() }
  await recordRecallAnswer(spaceId, solid, response, crypto.randomUUID())
  rerender([response])
  learner.upload()
  await eventually(() => expect(result.current?.solid).toBe(before.solid - 1))
  expect(result.current?.mastered).toBe(before.mastered)
  rerender([])
  expect(result.current?.mastered).toBe(before.mastered + 1)
})
