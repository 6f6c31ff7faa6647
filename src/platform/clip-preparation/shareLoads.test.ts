import { expect, it, vi } from 'vitest'
import { watchForStall } from './shareLoads'

it('gives a download up once no file has got any bytes for a while', () => {
  vi.useFakeTimers()
  const [waiting, arriving] = [0, 1].map(() => watchForStall(new AbortController().signal))
  vi.advanceTimersByTime(14_000)
  arriving!.expectMore()
  arriving!.end()
  vi.advanceTimersByTime(14_000)
  expect(waiting!.signal.aborted).toBe(false)
  vi.advanceTimersByTime(1000)
  expect(waiting!.signal.reason).toMatchObject({ name: 'TimeoutError' })
  vi.useRealTimers()
})
