import { beforeEach, expect, it, vi } from 'vitest'
import { audio } from '../../audio/index.ts'
import type { ClipSurfaceConfiguration } from '../contract'
import { LoopedVideo } from './LoopedVideo'
import { phone, pullOutHeadphones } from './phoneSound.fixture'

vi.mock('react-native', () => ({
  Platform: {
    get OS() {
      return phone.os
    },
  },
}))
vi.mock('expo-asset', () => ({}))
vi.mock('expo-audio', async () => (await import('./phoneSound.fixture')).expoAudio)
vi.mock('expo-video', async () => (await import('./phoneSound.fixture')).expoVideo)
vi.mock('../../files', () => ({ files: { info: () => ({}), uri: String } }))
vi.mock('../../clip-preparation/phone/holdMedia', () => ({
  holdMedia: () => ({ content: Promise.resolve('file:///clip.mp4'), release() {} }),
}))

const PLAYING = { active: true, paused: false, playbackRate: 1, distance: 0 }
const WINDOW = { startMs: 0, endMs: 4000 }
const onOutsidePause = vi.fn()

let clip: LoopedVideo
beforeEach(() => {
  vi.useFakeTimers()
  onOutsidePause.mockClear()
  return () => {
    clip.close()
    vi.useRealTimers()
  }
})
async function openClip(os: string, controls = PLAYING) {
  phone.os = os
  const configuration = { uri: 'https://media.test/clip', ...WINDOW } as ClipSurfaceConfiguration
  clip = new LoopedVideo(
    configuration,
    () => ({ onOutsidePause }),
    () => {},
  )
  clip.control(controls)
  await vi.advanceTimersByTimeAsync(10)
  clip.frameIsShown()
  return phone.newestClip!
}
/** As a screen does it, which ends each sound. */
function playWord() {
  const onEnded = vi.fn(() => stop())
  const stop = audio.play('file:///word.mp3', { onEnded, onError() {} })
  return onEnded
}

it.each(['ios', 'android'])('a clip plays on after a word beside it (%s)', async (os) => {
  const player = await openClip(os)
  const onEnded = playWord()
  await vi.advanceTimersByTimeAsync(3000)
  expect(onEnded).toHaveBeenCalledOnce()
  expect([player.playing, onOutsidePause.mock.calls]).toEqual([true, []])
})

it("a clip isn't stopped on Android when the silence beside the last one ends", async () => {
  const player = await openClip('android')
  await vi.advanceTimersByTimeAsync(2000)
  for (let waitMs = 900; waitMs < 1200; waitMs += 10) {
    clip.control({ ...PLAYING, paused: true })
    await vi.advanceTimersByTimeAsync(waitMs)
    clip.control(PLAYING)
    await vi.advanceTimersByTimeAsync(2000)
    expect([player.playing, onOutsidePause.mock.calls], `after ${waitMs} ms`).toEqual([true, []])
  }
})

it.each(['ios', 'android'])(
  'a clip does not begin aloud when the headphones were pulled out during the word before it (%s)',
  async (os) => {
    await openClip(os, { ...PLAYING, paused: true })
    const onEnded = playWord()
    await vi.advanceTimersByTimeAsync(300)
    pullOutHeadphones()
    await vi.advanceTimersByTimeAsync(1000)
    expect(onEnded).toHaveBeenCalledOnce()
    expect(onOutsidePause.mock.calls).toEqual([[{ paused: true }]])
  },
)

it("a clip goes on by itself after its data came late to an iPhone's player", async () => {
  const player = await openClip('ios')
  player.stall()
  await vi.advanceTimersByTimeAsync(1000)
  expect([player.playing, onOutsidePause.mock.calls]).toEqual([true, []])
})
