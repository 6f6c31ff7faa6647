import { mkdirSync, truncateSync, utimesSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { readFile } from 'node:fs/promises'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { locationOf, removeAllFiles } from '../../files/index.node'

const clip = (digit: string) => `https://media.test/v1/media/${digit.repeat(64)}`
const request = vi.fn(async (uri: string) => new Response(`film of ${uri}`))

/** Each time as in another run of the application. */
async function startRun() {
  vi.resetModules()
  return import('./holdMedia')
}
const textAt = (uri: string) => readFile(fileURLToPath(uri), 'utf8')

beforeEach(() => {
  removeAllFiles()
  request.mockClear()
  vi.stubGlobal('fetch', request)
})
afterEach(() => void vi.unstubAllGlobals())

it('asks for a clip once, and for good', async () => {
  const before = await startRun()
  await before.holdMedia(clip('a'), {}).content
  const { holdMedia } = await startRun()
  const uri = await holdMedia(`${clip('a')}?playback=other`, {}).content
  expect(await textAt(uri)).toBe(`film of ${clip('a')}`)
  expect(request).toHaveBeenCalledOnce()
})

it('asks again for a clip of which only the name outlived a loss of power', async () => {
  const { discardMedia, holdMedia } = await startRun()
  mkdirSync(locationOf('cache/clip-media'), { recursive: true })
  writeFileSync(locationOf(`cache/clip-media/${'a'.repeat(64)}.mp4`), '')
  const spoilt = holdMedia(clip('a'), {})
  expect(await textAt(await spoilt.content)).toBe('')
  discardMedia(clip('a'))
  spoilt.release()
  expect(await textAt(await holdMedia(clip('a'), {}).content)).toBe(`film of ${clip('a')}`)
})

it('never takes what an ended run has left behind for another film', async () => {
  const ended = await startRun()
  await ended.holdMedia('https://media.test/first.mp4', {}).content
  const { holdMedia, usage } = await startRun()
  expect(await usage()).toEqual({ bytes: 0, reclaimableBytes: 0 })
  const uri = await holdMedia('https://media.test/second.mp4', {}).content
  expect(await textAt(uri)).toBe('film of https://media.test/second.mp4')
})

it('gives way on a phone that is full, but for what is playing', async () => {
  const { holdMedia, usage } = await startRun()
  const { simulateFreeBytes } = await import('../../files/index.node') // that run's own
  await holdMedia(clip('a'), {}).content
  const seen = holdMedia(clip('b'), {})
  await seen.content
  seen.release()
  simulateFreeBytes(2 ** 20)
  await holdMedia(clip('c'), {}).content
  simulateFreeBytes()
  const { bytes, reclaimableBytes } = await usage()
  expect([bytes, reclaimableBytes]).toEqual([2 * `film of ${clip('a')}`.length, 0])
})

it('keeps within its bounds without what was stored first, but for what is playing', async () => {
  const { holdMedia, removeStored, usage } = await startRun()
  const stored = (digit: string) => locationOf(`cache/clip-media/${digit.repeat(64)}.mp4`)
  const store = (digit: string, at: number) => {
    mkdirSync(locationOf('cache/clip-media'), { recursive: true })
    writeFileSync(stored(digit), '')
    truncateSync(stored(digit), 150 * 2 ** 20)
    utimesSync(stored(digit), at, at)
  }
  store('1', 1)
  store('2', 2)
  store('3', 3)
  const playing = holdMedia(clip('1'), {})
  await playing.content
  await holdMedia(clip('4'), {}).content
  await holdMedia(clip('2'), {}).content
  expect(request.mock.calls.map(([uri]) => uri)).toEqual([clip('4'), clip('2')])

  playing.release()
  removeStored()
  expect((await usage()).bytes).toBeLessThan(1000)
})
