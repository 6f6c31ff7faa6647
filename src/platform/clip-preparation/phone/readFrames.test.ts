import { expect, it, vi } from 'vitest'
import { readFrames } from './readFrames'

type Listener = (event: object) => void

const phone = vi.hoisted(() => ({ listeners: new Map<string, Listener>(), open: 0 }))
vi.mock('expo-video', () => ({
  createVideoPlayer() {
    phone.open += 1
    return {
      addListener: (name: string, listener: Listener) => phone.listeners.set(name, listener),
      generateThumbnailsAsync: async (seconds: number[]) => seconds,
      release: () => (phone.open -= 1),
    }
  },
}))
vi.mock('./holdMedia', () => ({
  holdMedia: () => ({ content: Promise.resolve('file:///clip.mp4'), release() {} }),
}))

it.each([
  { event: 'sourceLoad', told: { duration: 3.4 }, frames: [0, 1, 2, 3] },
  { event: 'sourceLoad', told: { duration: 3.04 }, frames: [0, 1, 2] }, // no picture has begun there
  { event: 'statusChange', told: { status: 'error' }, frames: undefined },
])('gives $frames after $event with $told, and frees the player', async (row) => {
  const frames = readFrames('https://media.test/clip', {}).catch(() => undefined)
  await expect.poll(() => phone.open).toBe(1)
  phone.listeners.get(row.event)!(row.told)
  expect(await frames).toEqual(row.frames)
  expect(phone.open).toBe(0)
})
