// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { loadContent } from '../../../../local-services/content/loadContent.ts'
import { eventually, setUpLearners } from '@/learning/progress/learner.fixture'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { playbackSourceFromGrant, type PlaybackGrant } from '@/lib/http/playbackSource'
import { useBatchClipPlayback } from './playbackGrants'

const learners = setUpLearners()
const [clip] = loadContent().clips

function keepGrant(playback?: PlaybackGrant) {
  const clips = [{ clipId: clip!.id, playback }]
  const { result, unmount } = renderHook(() => useBatchClipPlayback('round', clips, true), {
    wrapper: (props) => <QueryClientProvider client={getSessionQueryClient()} {...props} />,
  })
  const grant = () => result.current.data?.[clip!.id]
  return { result, unmount, grant }
}

it('gives another grant to a learner who tries again after a refusal', async () => {
  const learner = await learners.signIn()
  const refused = { ticket: 'refused', expiresAt: Date.now() + 600_000 }
  const { result, unmount, grant } = keepGrant(refused)
  learner.atEnd(unmount)
  await eventually(() => expect(grant()).toEqual(refused))
  await result.current.refetch()
  await eventually(() => expect(grant()?.ticket).not.toBe('refused'))
})

it.each([58, 120])('keeps a new grant under a clock that is %i min ahead', async (ahead) => {
  const learner = await learners.signIn()
  learners.control.clock.advance(-ahead * 60_000)
  const { unmount, grant } = keepGrant()
  learner.atEnd(unmount)
  await eventually(() => expect(grant()).toBeDefined())
  const source = playbackSourceFromGrant('https://media.pelto.test', clip!.media.digest, grant())
  expect(source?.expiresAt).toBeGreaterThan(Date.now() + 240_000)
})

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
