import { beforeEach, expect, it, vi } from 'vitest'
import { watchForStall } from './shareLoads'

beforeEach(() => {
  vi.useFakeTimers()
  return () => void vi.useRealTimers()
})

it('gives a download up once no file has got any bytes for a while', () => {
  const [waiting, arriving] = [0, 1].map(() => watchForStall(new AbortController().signal))
  vi.advanceTimersByTime(14_000)
  arriving!.expectMore()
  arriving!.end()
  vi.advanceTimersByTime(14_000)
  expect(waiting!.signal.aborted).toBe(false)
  vi.advanceTimersByTime(1000)
  expect(waiting!.signal.reason).toMatchObject({ name: 'TimeoutError' })
})

it('does not count the time in which the device slept', () => {
  const waiting = watchForStall(new AbortController().signal)
  vi.setSystemTime(Date.now() + 60_000)
  vi.advanceTimersByTime(29_000)
  expect(waiting.signal.aborted).toBe(false)
  vi.advanceTimersByTime(1000)
  expect(waiting.signal.aborted).toBe(true)
})
