// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { startSession } from '@/learning/session/engine/session.fixture'
import { LearningStream } from '@/learning/session/LearningStream'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { LearningEntry } from './LearningEntry'

vi.mock('@/feed/clip/LearningFlowScreen', () => ({
  LearningFlowScreen: ({ onFirstFrame }: { onFirstFrame: () => void }) => (
    <button onClick={onFirstFrame} />
  ),
}))

const learners = setUpLearners()

it('reports a frame that was decoded beside the selected page once the learner comes to it', async () => {
  const learner = await learners.signIn()
  const feed = await startSession(learner)
  const stream = new LearningStream(feed.session)
  const next = () => feed.page(feed.session.getClipGroups()[1]!.id)
  const neighbour = () => (
    <QueryClientProvider client={getSessionQueryClient()}>
      <LearningEntry
        page={next()}
        active={next() === feed.selected()}
        visible
        moving={false}
        targetReviewed={false}
        manager={false}
        spaceId={learner.space}
        userId={learner.userId}
        flow={feed.session}
        stream={stream}
        onVisualReady={() => {}}
        onOverlayChange={() => {}}
        headerLeading={null}
      />
    </QueryClientProvider>
  )
  await feed.watch()
  await eventually(() => expect(next().mediaStatus).toBe('ready'))
  const { rerender, unmount } = render(neighbour())
  learner.atEnd(unmount)
  fireEvent.click(screen.getByRole('button'))
  expect(next().firstFrameReady).toBe(false)

  feed.selectWord(1)
  rerender(neighbour())
  expect(next().firstFrameReady).toBe(true)
})
