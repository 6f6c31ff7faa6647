// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { loadContent } from '../../../../local-services/content/loadContent.ts'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { useBatchClipPlayback } from './playbackGrants'

const learners = setUpLearners()

it('renews only the grants that are about to run out, forty at a time', async () => {
  const learner = await learners.signIn()
  const [lasting, ending] = loadContent().clips.map(({ id }) => id) as [string, string]
  const clips = [
    { clipId: lasting, playback: { ticket: 'own', expiresAt: Date.now() + 600_000 } },
    { clipId: ending, playback: { ticket: 'own', expiresAt: Date.now() + 59_000 } },
    ...Array.from({ length: 40 }, () => ({ clipId: crypto.randomUUID() })),
  ]
  const { result, unmount } = renderHook(() => useBatchClipPlayback('round', clips, true).data, {
    wrapper: (props) => <QueryClientProvider client={getSessionQueryClient()} {...props} />,
  })
  learner.atEnd(unmount)
  await eventually(() => expect(Object.keys(result.current ?? {})).toHaveLength(2))
  expect([lasting, ending].map((id) => result.current![id]!.ticket === 'own')).toEqual([
    true,
    false,
  ])
  expect(learner.requests('/clip-playback')).toBe(2)
})
