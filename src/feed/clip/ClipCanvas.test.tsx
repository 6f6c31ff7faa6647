// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Animated } from 'react-native'
import { afterEach, expect, it, vi } from 'vitest'
import { feeds } from '@/learning/session/feedObservation'
import { isMediaRetained } from '@/media/cache/retainMedia'
import { mountedSurfaces } from '@/platform/clip-surface/index.node'
import { canvasFrames } from './canvasFrames'
import { ClipCanvas } from './ClipCanvas'
import type { ClipCanvasProps } from './ClipCanvas'

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

type Change = Partial<ClipCanvasProps>
const surface = () => mountedSurfaces()[0]!
const tap = () => fireEvent.click(screen.getByTestId('clip-video-press'))
const start = () =>
  act(() => {
    surface().onStatus?.({ state: 'ready', durationMs: 3000 })
    surface().onFirstFrame?.()
  })

/** Changes add up. */
function open(first: Change = {}) {
  let props: ClipCanvasProps = {
    source: 'https://media.test/a',
    sourceHeaders: { a: '1' },
    playbackStartMs: 0,
    playbackEndMs: 2000,
    onPlaybackEnded() {},
    ...first,
  }
  const { rerender, unmount } = render(<ClipCanvas {...props} />)
  const change = (next: Change) => rerender(<ClipCanvas {...(props = { ...props, ...next })} />)
  return { change, unmount }
}

it.each<{ changes: Change[]; replaced: boolean }>([
  {
    changes: [{ sourceHeaders: { a: '1' } }, { playbackRate: 1.5 }, { active: false }],
    replaced: false,
  },
  { changes: [{ failed: true }], replaced: false },
  { changes: [{ failed: true }, { failed: false }], replaced: true },
  { changes: [{ sourceHeaders: { a: '2' } }], replaced: true },
  { changes: [{ playbackEndMs: 2500 }], replaced: true },
  { changes: [{ sharedFeedAudio: true }], replaced: true },
])('mounts a new surface: $replaced, after $changes', ({ changes, replaced }) => {
  const { change } = open()
  start()
  const { instance } = surface()
  changes.forEach(change)
  expect(surface().instance !== instance).toBe(replaced)
  expect(surface().contentRevealed).toBe(!replaced)
  expect(screen.queryByTestId('clip-loading-skeleton') !== null).toBe(replaced)
})

it.each<Change>([{ prepared: false }, { source: '' }, { playbackEndMs: undefined }])(
  'mounts no surface with %j',
  (props) => {
    open(props)
    expect(mountedSurfaces()).toEqual([])
  },
)

it('drops the events of a replaced surface, and the progress of a page that was left', () => {
  const heard = vi.fn()
  const { change } = open({
    onPlaybackEnded: heard,
    onPlaybackError: heard,
    onFirstFrame: heard,
    onPlaybackPosition: heard,
  })
  const old = surface()
  change({ source: 'https://media.test/b', active: false })
  act(() => {
    old.onFirstFrame?.()
    old.onLoop?.()
    old.onFailure?.({ domain: 'MediaError', causes: [] })
    surface().onLoop?.()
    surface().onPosition?.({ positionMs: 5 })
  })
  expect(heard).not.toHaveBeenCalled()
})

it.each<{ why: string; first?: Change; next: Change; paused: boolean }>([
  {
    why: 'a new surface within its scope',
    first: { playbackScope: 's' },
    next: { sharedFeedAudio: true },
    paused: true,
  },
  { why: 'a new surface without a scope', next: { sharedFeedAudio: true }, paused: false },
  { why: 'leaving the page', next: { active: false }, paused: false },
  { why: 'a request for both at once', next: { pauseRequest: 1, resumeRequest: 1 }, paused: false },
  {
    why: 'a tap while the sequence speaks',
    first: { hidePauseArtwork: true },
    next: {},
    paused: false,
  },
])("holds the learner's pause: $paused, after $why", ({ first, next, paused }) => {
  const onPauseTap = vi.fn()
  const { change } = open({ ...first, onPauseTap })
  tap()
  change(next)
  expect([surface().paused, onPauseTap.mock.calls.length]).toEqual([paused, 1])
})

it('stands as paused after a call, so that one tap is enough', () => {
  open()
  start()
  act(() => surface().onOutsidePause?.({ paused: true }))
  expect(surface().paused).toBe(true)
  screen.getByRole('button', { name: '播放视频' })
  tap()
  expect(surface().paused).toBe(false)
})

it('withdraws its intent and its buffering before each new value, and when it leaves', () => {
  const [intent, buffering] = [vi.fn(), vi.fn()]
  const { change, unmount } = open({ onPlaybackIntentChange: intent, onBufferingChange: buffering })
  act(() => surface().onStatus?.({ state: 'buffering' }))
  change({ moving: true })
  change({ moving: false })
  unmount()
  expect(intent.mock.calls.flat()).toEqual([true, false, false, false, true, false])
  expect(buffering.mock.calls.flat()).toEqual([
    false,
    false,
    true,
    false,
    false,
    false,
    true,
    false,
  ])
})

it('counts as watched only what plays', () => {
  const [advance, ended] = [vi.spyOn(feeds.member, 'advance'), vi.spyOn(feeds.member, 'ended')]
  const onPlaybackPosition = vi.fn()
  open({ feedAudience: 'member', feedPage: 'p', playbackRate: 1.25, onPlaybackPosition })
  start()
  surface().onPosition?.({ positionMs: 100 })
  surface().onLoop?.()
  tap()
  surface().onPosition?.({ positionMs: 200 })
  surface().onLoop?.()
  expect(advance.mock.calls).toEqual([['p', 100, expect.any(Number), 1.25]])
  expect(ended).toHaveBeenCalledOnce()
  expect(onPlaybackPosition).toHaveBeenCalledTimes(2)
})

it('retains its file over a new window, and lets go of it for a new source', () => {
  const digest = 'a'.repeat(64)
  const onReleased = vi.fn()
  const { change } = open({ source: `file:///learning-media/${digest}.mp4`, onReleased })
  change({ playbackEndMs: 900 })
  expect([isMediaRetained(digest), onReleased.mock.calls.length]).toEqual([true, 0])
  change({ source: 'https://media.test/b' })
  expect([isMediaRetained(digest), onReleased.mock.calls.length]).toEqual([false, 1])
})

it('peeks for a new nonce, but not for one that came during a pause', async () => {
  const peeks = vi.spyOn(Animated, 'sequence')
  const { change } = open({ horizontalPeekNonce: 3 })
  start()
  peeks.mockClear()
  change({ paused: true, horizontalPeekNonce: 4 })
  change({ paused: false })
  expect(peeks).not.toHaveBeenCalled()
  change({ horizontalPeekNonce: 5 })
  expect(peeks).toHaveBeenCalledOnce()
})

it.each([
  { landscape: true, picture: { top: 160, height: 400 } },
  { landscape: false, picture: { top: 0, height: 560 } },
])('finds the uncovered picture: $picture', ({ landscape, picture }) => {
  const scene = { width: 400, height: 800 }
  expect(canvasFrames({ scene, landscape, subtitleTop: 600, lowerInset: 40 })).toMatchObject({
    picture,
  })
})
