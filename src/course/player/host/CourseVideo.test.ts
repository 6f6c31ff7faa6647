/*
 * These tests drive the video holder the way the page would, with loosely built controls, and look
 * at two outcomes: what the snapshot then holds and which events went back through `send`.
 * Preparation hangs on a promise that each test settles itself, so a clear can be placed before
 * the failure arrives. The last test calls `completionSource` directly.
 */
import { expect, it, vi } from 'vitest'
import { card, usage, video, videoBlock } from '@/course/model/cards.fixture'
import type { CourseActivity } from '@/course/model/CourseCard'
import type { PlaybackSource } from '@/lib/http/playbackSource'
import { completionSource, CourseVideo } from './CourseVideo'

const pool = { ...usage(), content: [videoBlock(['v', 'w'])] } as CourseActivity
/**
 * `unlisted` is a material of the card but is missing from the video block, which names only `v`
 * and `w`.
 */
const lesson = {
  id: 'l',
  title: 'L',
  revision: 1,
  cards: [card(pool, [video('v'), video('w'), video('unlisted')])],
}
const bounds = { left: 0, top: 0, width: 100, height: 100 }
const control = { id: 'one', bounds, paused: false, rate: 1, cardId: 'card', materialId: 'v' }
const context = { uri: 'https://course.test/course/builds/b/', ticket: 'a.b' }
const FOX = 'assets/fox-completion-Ab_-1234.mp4'

/**
 * The returned `preparation` stays pending until a test rejects it.
 */
function created() {
  const preparation = Promise.withResolvers<PlaybackSource>()
  const send = vi.fn()
  return {
    preparation,
    send,
    video: new CourseVideo({ lesson, send, prepare: () => preparation.promise }),
  }
}

// The numbers sit at the edges of the rules: 8191.9 is still a length and 8192 is not, 81
// characters are one too many for an id, and a completion video runs at rate 1 only.
it.each([
  [{ rate: 2, bounds: { ...bounds, top: -8191.9 } }, true],
  [{ rate: 2.01 }, false],
  [{ rate: 0.24 }, false],
  [{ bounds: { ...bounds, width: 0 } }, false],
  [{ bounds: { ...bounds, left: 8192 } }, false],
  [{ id: 'x'.repeat(81) }, false],
  [{ materialId: 'unlisted' }, false],
  [{ kind: 'completion', asset: FOX }, true],
  [{ kind: 'completion', asset: FOX, rate: 0.5 }, false],
])('takes a control with %j: %s', (change, taken) => {
  const { video, send } = created()
  video.update({ ...control, ...change }, context)
  expect(video.getSnapshot().control !== undefined).toBe(taken)
  expect(send).not.toHaveBeenCalled()
})

it('keeps an id with its video', () => {
  const { video } = created()
  video.update(control)
  video.update({ ...control, paused: true })
  video.update({ ...control, materialId: 'w' })
  video.clear('another')
  expect(video.getSnapshot().control).toMatchObject({ materialId: 'v', paused: true })
})

it.each([
  { cleared: false, events: [['one', { kind: 'error' }]] },
  { cleared: true, events: [] },
])(
  'tells of a failed preparation unless the page has cleared it: $cleared',
  async ({ cleared, events }) => {
    const { video, send, preparation } = created()
    video.update(control)
    if (cleared) video.clear('one')
    preparation.reject(new Error('No grant.'))
    // A timer turn lets the promise callbacks of the rejection run before the events are read.
    await new Promise((resolve) => setTimeout(resolve))
    expect(send.mock.calls).toEqual(events)
  },
)

it('gives the ticket to a completion video of the page’s own build only', () => {
  expect(completionSource(FOX, context)).toEqual({
    uri: context.uri + FOX,
    headers: { Cookie: '__Secure-mivelo_course=a.b' },
  })
  // The fourth entry has only seven characters where the file name needs eight.
  const foreign = [
    `${FOX}?a`,
    `${FOX}#a`,
    `../c/${FOX}`,
    FOX.replace('4.', '.'),
    `//evil.test/course/builds/b/${FOX}`,
    `//me@course.test/course/builds/b/${FOX}`,
  ]
  expect(foreign.filter((asset) => completionSource(asset, context))).toEqual([])
  expect(completionSource(FOX, { ...context, ticket: undefined })).toBeUndefined()
})
