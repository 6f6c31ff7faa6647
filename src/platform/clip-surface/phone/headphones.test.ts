import { beforeEach, expect, it, vi } from 'vitest'
import { watchHeadphones } from './headphones'

type Status = { playing: boolean; playbackState: string }

const silence = vi.hoisted(() => ({ isPlaying: false, tell: (_status: Status) => {} }))
vi.mock('react-native', () => ({ Platform: { OS: 'android' } }))
vi.mock('expo-audio', () => ({
  setAudioModeAsync: async () => {},
  createAudioPlayer: () => ({
    addListener: (_name: string, listener: typeof silence.tell) => (silence.tell = listener),
    play: () => void (silence.isPlaying = true),
    pause: () => void (silence.isPlaying = false),
  }),
}))
const tell = (playing: boolean, playbackState = 'ready') => silence.tell({ playing, playbackState })

const onPulledOut = vi.fn()
beforeEach(() => {
  vi.useFakeTimers()
  onPulledOut.mockClear()
  return () => void vi.useRealTimers()
})
async function watch() {
  const stop = watchHeadphones(onPulledOut)
  await vi.waitFor(() => expect(silence.isPlaying).toBe(true))
  tell(true)
  return stop
}

it('plays silence beside a clip, and hears from it when the headphones are pulled out', async () => {
  const stop = await watch()
  tell(false)
  vi.advanceTimersByTime(200)
  expect(onPulledOut).toHaveBeenCalledOnce()
  stop()
  await vi.advanceTimersByTimeAsync(0)
  expect(silence.isPlaying).toBe(false)
})

it.each<{ why: string; happen: (stop: () => void) => unknown }>([
  { why: 'the clip is over', happen: (stop) => [stop(), tell(false)] },
  {
    why: 'the next clip begins before the news of the last pause',
    happen: async (stop) => {
      stop()
      await vi.advanceTimersByTimeAsync(0)
      watchHeadphones(onPulledOut)
      tell(false)
      tell(true)
    },
  },
  { why: 'the silence can’t be played', happen: () => tell(false, 'idle') },
])('hears nothing when $why', async ({ happen }) => {
  await happen(await watch())
  vi.advanceTimersByTime(1000)
  expect(onPulledOut).not.toHaveBeenCalled()
})
