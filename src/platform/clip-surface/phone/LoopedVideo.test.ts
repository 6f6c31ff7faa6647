import { beforeEach, expect, it, vi } from 'vitest'
import type { ClipSurfaceConfiguration } from '../contract'
import { LoopedVideo } from './LoopedVideo'

type Listener = (event: object) => void

const phone = vi.hoisted(() => ({ listeners: new Map<string, Listener>(), jumps: [] as number[] }))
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
    play() {},
    pause() {},
    release() {},
  }),
}))
vi.mock('../../clip-preparation/phone/holdMedia', () => ({
  holdMedia: () => ({ content: Promise.resolve('file:///clip.mp4'), release() {} }),
}))

const WINDOW = { startMs: 1000, endMs: 3000 }
const configuration = { uri: 'https://media.test/clip', ...WINDOW } as ClipSurfaceConfiguration
const tell = (name: string, event = {}) => phone.listeners.get(name)!(event)
const at = (positionMs: number) => tell('timeUpdate', { currentTime: positionMs / 1000 })

const onLoop = vi.fn<() => void>()
beforeEach(async () => {
  vi.useFakeTimers()
  onLoop.mockClear()
  const video = new LoopedVideo(
    configuration,
    () => ({ onLoop }),
    () => {},
  )
  video.control({ active: true, paused: false, playbackRate: 1 })
  await vi.advanceTimersByTimeAsync(0) // the file is there
  video.frameIsShown()
  tell('sourceLoad', { availableVideoTracks: [{ size: { width: 16, height: 9 } }] })
  phone.jumps.length = 0
  return () => void vi.useRealTimers()
})

it('jumps back between two updates, and once, though the player still tells its old position', () => {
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

it('counts a loop once when the file ends with its window', () => {
  at(2990)
  vi.advanceTimersByTime(10)
  tell('playToEnd')
  expect(onLoop).toHaveBeenCalledTimes(1)
})
