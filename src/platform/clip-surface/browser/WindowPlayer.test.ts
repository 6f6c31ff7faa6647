// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest'
import type { ClipSurfaceConfiguration } from '../contract'
import { WindowPlayer } from './WindowPlayer'

vi.mock('../../clip-preparation/browser/holdMedia', () => ({
  holdMedia: () => ({ content: Promise.resolve(new Blob()), release() {} }),
}))

/** What is asked of the video element, which jsdom doesn't play. */
const video = { paused: true, seconds: 0, jumps: [] as number[] }
beforeEach(() => {
  vi.useFakeTimers()
  URL.createObjectURL = () => 'blob:clip'
  Object.defineProperties(HTMLMediaElement.prototype, {
    play: { value: async () => void (video.paused = false) },
    pause: { value: () => void (video.paused = true) },
    load: { value() {} },
    paused: { get: () => video.paused },
    duration: { value: 5 },
    seeking: { value: false },
    currentTime: {
      get: () => video.seconds,
      set(to: number) {
        video.jumps.push(to)
      },
    },
  })
  return () => void vi.useRealTimers()
})

it('helps a browser on that stands still with the whole file, and leaves one alone that plays', async () => {
  const stage = document.createElement('div')
  const configuration = { uri: 'clip', startMs: 0, endMs: 3000 } as ClipSurfaceConfiguration
  const player = new WindowPlayer(stage, configuration, () => ({}))
  player.control({ active: true, paused: false, playbackRate: 1 })
  await vi.advanceTimersByTimeAsync(0)
  for (const event of ['loadedmetadata', 'seeked'])
    stage.querySelector('video')!.dispatchEvent(new Event(event))
  video.jumps.length = 0

  for (; video.seconds < 1; video.seconds += 0.1) vi.advanceTimersByTime(100)
  expect(video.jumps).toEqual([])
  vi.advanceTimersByTime(400)
  expect(video.jumps).toEqual([video.seconds])
  vi.advanceTimersByTime(400) // a slow machine needs its time to decode again
  expect(video.jumps).toHaveLength(1)
  vi.advanceTimersByTime(400)
  expect(video.jumps).toHaveLength(2)
  player.close()
})
