/*
 * Checks that observeQueryClock refetches a watched query at the deadline its data names. The fake
 * clock starts at 0, so a deadline of 100 falls due after advancing 100 ms, and show keeps an
 * observer subscribed because the clock passes over inactive queries. The number of fetches,
 * counting the first one, tells whether a renewal took place.
 */
import { focusManager, QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createQueryClient } from './createQueryClient'
import { observeQueryClock } from './queryClock'

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  focusManager.setFocused(true)
})
afterEach(() => void vi.useRealTimers())

/** A query on the screen whose answers are times, at which they get old. */
function show(deadlines: number[]) {
  const client = createQueryClient()
  // Once the list is used up the answer is Infinity, which isn't finite and so arms no timer;
  // [100, 200] thus ends at three fetches.
  const fetch = vi.fn(async () => deadlines.shift() ?? Infinity)
  const observer = new QueryObserver(client, {
    queryKey: ['plan'],
    queryFn: fetch,
    staleTime: Infinity,
    meta: { refreshAt: (deadline: number) => deadline },
  })
  const stopClock = observeQueryClock(client)
  const stops = [stopClock, observer.subscribe(() => {})]
  return { fetch, stopClock, leave: () => stops.forEach((stop) => stop()) }
}

it.each([
  { why: 'at each new deadline', deadlines: [100, 200], after: 300, fetches: 3 },
  { why: 'once for the same deadline', deadlines: [100, 100, 100], after: 300, fetches: 2 },
  { why: 'at once for one that has passed', deadlines: [-5], after: 1, fetches: 2 },
  {
    why: 'not before a deadline that is months away',
    deadlines: [2 ** 33],
    after: 2 ** 32,
    fetches: 1,
  },
  { why: 'months later all the same', deadlines: [2 ** 33], after: 2 ** 33, fetches: 2 },
])('renews a query $why', async ({ deadlines, after, fetches }) => {
  const { fetch, leave } = show(deadlines)
  await vi.advanceTimersByTimeAsync(after)
  expect(fetch).toHaveBeenCalledTimes(fetches)
  leave()
})

it('waits for the application to come back', async () => {
  const { fetch, leave } = show([100])
  await vi.advanceTimersByTimeAsync(50)
  focusManager.setFocused(false)
  await vi.advanceTimersByTimeAsync(100)
  expect(fetch).toHaveBeenCalledTimes(1)
  focusManager.setFocused(true)
  // The deadline of 100 passed while unfocused; at 150 the delay is clamped to 0, so one tick is
  // enough.
  await vi.advanceTimersByTimeAsync(1)
  expect(fetch).toHaveBeenCalledTimes(2)
  leave()
})

it('stops', async () => {
  const { fetch, stopClock, leave } = show([100])
  await vi.advanceTimersByTimeAsync(50)
  stopClock()
  await vi.advanceTimersByTimeAsync(100)
  expect(fetch).toHaveBeenCalledTimes(1)
  leave()
})
