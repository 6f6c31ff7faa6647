import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { ClipSurfaceConfiguration } from '../contract'
import { LoopedVideo } from './LoopedVideo'

type Listener = (event: object) => void

/** The player as the application sees it. What it does and tells is up to the test. */
const phone = vi.hoisted(() => ({
  listeners: new Map<string, Listener>(),
  jumps: [] as number[],
  isPlaying: false,
}))
vi.mock('expo-video', () => ({
  createVideoPlayer: () => ({
    duration: 5,
    set currentTime(seconds: number) {
      phone.jumps.push(seconds * 1000)
    },
    addListener(name: string, listener: Listener) {
      phone.listeners.set(name, listener)
      return { remove: () => phone.listeners.delete(name) }
    },
    play: () => void (phone.isPlaying = true),
    pause: () => void (phone.isPlaying = false),
    release() {},
  }),
}))
vi.mock('../../clip-preparation/phone/holdMedia', () => ({
  holdMedia: () => ({ content: Promise.resolve('file:///clip.mp4'), release() {} }),
}))

const WINDOW = { startMs: 1000, endMs: 3000 }
const configuration = { uri: 'https://media.test/clip', ...WINDOW } as ClipSurfaceConfiguration
const tell = (name: string, event = {}) => phone.listeners.get(name)!(event)
const tellSize = () =>
  tell('sourceLoad', { availableVideoTracks: [{ size: { width: 16, height: 9 } }] })
const at = (positionMs: number) => tell('timeUpdate', { currentTime: positionMs / 1000 })

const onLoop = vi.fn<() => void>()
const onFirstFrame = vi.fn<() => void>()
let video: LoopedVideo
beforeEach(async () => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  phone.isPlaying = false
  video = new LoopedVideo(
    configuration,
    () => ({ onLoop, onFirstFrame }),
    () => {},
  )
  video.control({ active: true, paused: false, playbackRate: 1 })
  await vi.advanceTimersByTimeAsync(0) // the file is there
  return () => {
    video.close()
    vi.useRealTimers()
  }
})

const SIGNS = {
  'the first frame': () => video.frameIsShown(),
  "the picture's size": tellSize,
  'its status': () => tell('statusChange', { status: 'readyToPlay' }),
}

it.each(Object.keys(SIGNS))('plays at last when the player keeps %s to itself', (missing) => {
  for (const [name, sign] of Object.entries(SIGNS)) if (name !== missing) sign()
  vi.advanceTimersByTime(2000)
  expect(phone.isPlaying).toBe(true)
  expect(onFirstFrame).toHaveBeenCalledOnce()
})

it('waits for a frame that is late, and plays with it at once', () => {
  tellSize()
  SIGNS['its status']()
  vi.advanceTimersByTime(1000)
  expect(onFirstFrame).not.toHaveBeenCalled()
  video.frameIsShown()
  expect(onFirstFrame).toHaveBeenCalledOnce()
  vi.advanceTimersByTime(2000)
  expect(onFirstFrame).toHaveBeenCalledOnce()
})

describe('the window', () => {
  beforeEach(() => {
    tellSize()
    video.frameIsShown()
    phone.jumps.length = 0
  })

  it('begins again between two updates, and once, though the player still tells its old position', () => {
    at(2970)
    vi.advanceTimersByTime(29)
    expect(phone.jumps).toEqual([])
    vi.advanceTimersByTime(1)
    expect(phone.jumps).toEqual([WINDOW.startMs])
    at(3010)
    at(1040)
    at(2990)
    vi.advanceTimersByTime(10)
    expect(phone.jumps).toEqual([WINDOW.startMs, WINDOW.startMs])
    expect(onLoop).toHaveBeenCalledTimes(2)
  })

  it('counts a loop once when the file ends with it', () => {
    at(2990)
    vi.advanceTimersByTime(10)
    tell('playToEnd')
    expect(onLoop).toHaveBeenCalledTimes(1)
  })
})
