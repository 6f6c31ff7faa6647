// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import type { StandardWordCardPageProps } from '@/feed/cards/StandardWordCardPage'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { startSession } from '@/learning/session/engine/session.fixture'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { observeReplicaQueries } from '@/lib/replica/replicaQueryObservation'
import { StandardWordCardEntry } from './StandardWordCardEntry'

vi.mock('@/feed/cards/StandardWordCardPage', () => ({
  StandardWordCardPage: ({ mastered, onToggleMastered }: StandardWordCardPageProps) => (
    <button onClick={onToggleMastered}>{mastered ? 'known' : 'learning'}</button>
  ),
}))

const learners = setUpLearners()
type Feed = Awaited<ReturnType<typeof startSession>>

it.each<{ when: string; act: (feed: Feed) => unknown }>([
  { when: 'from its first clip', act() {} },
  {
    when: 'from another clip',
    async act({ session }) {
      await eventually(() => expect(session.getClipGroups()[0]!.ids.length).toBeGreaterThan(1))
      session.selectPage(1)
    },
  },
  {
    when: 'after its review',
    async act(feed) {
      const stepId = await feed.watch()
      feed.selectWord(1)
      await eventually(() => expect(feed.page(stepId).reviewStatus).toBe('committed'))
      feed.selectWord(0)
    },
  },
])('marks a word as known $when, and takes it back', async ({ act }) => {
  const learner = await learners.signIn()
  learner.atEnd(observeReplicaQueries(getSessionQueryClient()))
  const feed = await startSession(learner)
  await act(feed)
  const { selectedId, id } = feed.session.getClipGroups()[0]!
  const card = () => (
    <QueryClientProvider client={getSessionQueryClient()}>
      <StandardWordCardEntry
        spaceId={learner.space}
        step={feed.page(id).step}
        active
        preload
        headerLeading={null}
        selectedStepId={selectedId}
        reviewed={feed.page(id).reviewStatus !== 'unreviewed'}
        confirmMastery={feed.session.confirmMastery}
      />
    </QueryClientProvider>
  )
  const { rerender, unmount } = render(card())
  learner.atEnd(unmount)
  expect(screen.getByRole('button').textContent).toBe('learning')
  for (const label of ['known', 'learning']) {
    fireEvent.click(screen.getByRole('button'))
    await eventually(() => expect(screen.getByRole('button').textContent).toBe(label))
    rerender(card())
  }
})
