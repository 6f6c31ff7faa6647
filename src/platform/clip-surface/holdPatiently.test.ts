import { beforeEach, expect, it, vi } from 'vitest'
import { MediaRequestError } from '../clip-preparation/shareLoads'
import type { ClipSurfaceConfiguration } from './contract'
import { holdPatiently } from './holdPatiently'

beforeEach(() => {
  vi.useFakeTimers()
  return () => void vi.useRealTimers()
})

const stall = Object.assign(new Error(), { name: 'TimeoutError' })
const configuration = { uri: 'https://media.test/clip' } as ClipSurfaceConfiguration

it.each([
  { failure: stall, seen: 'nobody', why: 'its page is still to come', reported: false },
  { failure: new TypeError(), seen: 'nobody', why: 'its page is still to come', reported: false },
  { failure: stall, seen: 'its end', why: 'the learner has only just come', reported: false },
  { failure: stall, seen: 'all of it', why: 'the learner has waited', reported: true },
  { failure: new MediaRequestError(403), seen: 'nobody', why: 'it is refused', reported: true },
])('reports $failure.name: $reported, because $why', async ({ failure, seen, reported }) => {
  const attempts = [Promise.reject(failure), Promise.resolve('clip')]
  let isActive = seen === 'all of it'
  const hold = () => ({ content: attempts.shift()!, release() {} })
  const media = holdPatiently<string>(hold, configuration, () => isActive)
  const content = expect(media.content)[reported ? 'rejects' : 'resolves'].toBe(
    reported ? failure : 'clip',
  )
  await Promise.resolve()
  isActive = seen !== 'nobody'
  await vi.runAllTimersAsync()
  await content
})

it('asks for nothing more once it is released', async () => {
  const hold = vi.fn(() => ({ content: Promise.reject<string>(stall), release() {} }))
  const media = holdPatiently(hold, configuration, () => false)
  await vi.advanceTimersByTimeAsync(0)
  media.release()
  await expect(Promise.all([media.content, vi.runAllTimersAsync()])).rejects.toBe(stall)
  expect(hold).toHaveBeenCalledTimes(1)
})
