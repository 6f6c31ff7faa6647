import { beforeEach, expect, it, vi } from 'vitest'
import { watchHeadphones } from './headphones'

type Status = { playing: boolean; playbackState: string }

const silence = vi.hoisted(() => ({ calls: [] as string[], tell: (_status: Status) => {} }))
vi.mock('react-native', () => ({ Platform: { OS: 'android' } }))
vi.mock('expo-audio', () => ({
  setAudioModeAsync: async () => {},
  createAudioPlayer: () => ({
    addListener: (_name: string, listener: typeof silence.tell) => (silence.tell = listener),
    play: () => void silence.calls.push('play'),
    pause: () => void silence.calls.push('pause'),
  }),
}))
const tell = (playing: boolean, playbackState = 'ready') => silence.tell({ playing, playbackState })

const onChange = vi.fn()
let stop: () => void
beforeEach(async () => {
  vi.useFakeTimers()
  silence.calls.length = 0
  onChange.mockClear()
  stop = watchHeadphones(onChange)
  vi.advanceTimersByTime(1000)
  await expect.poll(() => silence.calls).toEqual(['play'])
  tell(true)
  return async () => {
    stop()
    tell(false)
    await vi.advanceTimersByTimeAsync(1000)
    vi.useRealTimers()
  }
})

it('hears from the silence beside a clip when the headphones are pulled out', async () => {
  tell(false)
  vi.advanceTimersByTime(200)
  expect(onChange.mock.calls).toEqual([[{ paused: true }]])
})

it("hears the headset's button pause the clip, and let it go on", async () => {
  onChange.mockImplementation(({ paused }) => paused && stop())
  tell(false)
  vi.advanceTimersByTime(200)
  tell(true)
  expect(onChange.mock.calls).toEqual([[{ paused: true }], [{ paused: false }]])
})

it('does not begin the silence anew while the headphones are being pulled out', async () => {
  stop()
  stop = watchHeadphones(onChange)
  vi.advanceTimersByTime(900)
  tell(false)
  await vi.advanceTimersByTimeAsync(200)
  expect([silence.calls, onChange.mock.calls]).toEqual([['play'], [[{ paused: true }]]])
})

it('lets the silence go on from clip to clip, and ends it after the last', async () => {
  stop()
  vi.advanceTimersByTime(900)
  stop = watchHeadphones(onChange)
  await vi.advanceTimersByTimeAsync(5000)
  expect(silence.calls).toEqual(['play'])
  stop()
  await vi.advanceTimersByTimeAsync(1000)
  expect(silence.calls).toEqual(['play', 'pause'])
})

it('ends the silence that the system let go on without a clip', async () => {
  stop()
  tell(false)
  await vi.advanceTimersByTimeAsync(1000)
  tell(true)
  await vi.advanceTimersByTimeAsync(1000)
  expect(silence.calls).toEqual(['play', 'pause'])
})

it.each([
  { why: 'the application goes to the background', happen: () => [tell(false), stop()] },
  { why: 'the silence can’t be played', happen: () => tell(false, 'idle') },
])('hears nothing when $why', ({ happen }) => {
  happen()
  vi.advanceTimersByTime(1000)
  expect(onChange).not.toHaveBeenCalled()
})
