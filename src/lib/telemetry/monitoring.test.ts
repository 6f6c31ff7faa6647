/*
 * Exercises the monitoring functions against fake sinks: which durations pass, how failing or
 * hanging sinks are contained, and which errors deserve a report. Fake timers stand in wherever a
 * result depends on elapsed time.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { PlaybackFailureError } from '@/lib/errors/requestErrors'
import { ContractError, type FaultCategory } from '@/lib/errors/contractFault'
import {
  beginUserWait,
  captureFault,
  flushMonitoring,
  isIgnorableFaultError,
  recordDuration,
  setDurationSink,
  setFaultSink,
  setFlushSink,
  setUserWaitSink,
} from './monitoring'

// Sinks live in module state, so one left behind would receive the calls of the next test.
afterEach(() => {
  setDurationSink(undefined)
  setFaultSink(undefined)
  setFlushSink(undefined)
  setUserWaitSink(undefined)
  vi.useRealTimers()
})

it('drops what is no duration, and survives a broken sink', () => {
  const sink = vi.fn()
  setDurationSink(sink)
  // Only 0 gets through: it is a valid duration, unlike negative or non-finite numbers.
  for (const ms of [-1, NaN, Infinity, 0]) recordDuration('wait', ms)
  expect(sink.mock.calls).toEqual([['wait', 0, {}]])
  setFaultSink(() => {
    throw new Error('broken')
  })
  expect(() => captureFault({ domain: 'a', code: 'b' })).not.toThrow()
})

it('waits for reports to be sent, but not for ever', async () => {
  expect(await flushMonitoring()).toBe(false)
  setFlushSink(async () => true)
  expect(await flushMonitoring()).toBe(true)
  setFlushSink(() => Promise.reject(new Error('offline')))
  expect(await flushMonitoring()).toBe(false)
  vi.useFakeTimers()
  // This flush never settles, so only the default limit of 2000 ms can end the wait. The fake
  // clock must be installed before the call, or the limit would run on a real timer.
  setFlushSink(() => new Promise(() => {}))
  const flushed = flushMonitoring()
  await vi.advanceTimersByTimeAsync(2000)
  expect(await flushed).toBe(false)
})

it('records a wait as a duration when nobody traces it', () => {
  vi.useFakeTimers()
  const sink = vi.fn()
  setDurationSink(sink)
  // With no user wait sink there is no handle, so `stage` gives undefined and `finish` falls back
  // to the duration sink. The second `finish` must leave no trace.
  const wait = beginUserWait('open', { lesson: 'l', outcome: 'none' })
  vi.advanceTimersByTime(40)
  expect(wait.stage('load')).toBeUndefined()
  wait.finish({ outcome: 'ready' })
  wait.finish({ outcome: 'late' })
  expect(sink.mock.calls).toEqual([['open', 40, { lesson: 'l', outcome: 'ready' }]])
})

const fault = (category: FaultCategory) =>
  new ContractError({ code: 'c', category, recovery: 'none', message: 'm' })
const playback = (native: object) =>
  new PlaybackFailureError({ domain: 'd', causes: [], ...native })

// The last rows fix the precedence: a cancellation is ignorable even with status 500, while status
// 503 makes a connection failure reportable.
it.each([
  ['a text', 'text', false],
  ['an ended session', fault('session-ended'), true],
  ['broken storage', fault('storage'), false],
  ['a playback whose domain is no text', playback({ domain: 7 }), false],
  [
    'a cancelled playback',
    playback({ domain: 'NSURLErrorDomain', code: -999, httpStatus: 500 }),
    true,
  ],
  [
    'a playback without a network',
    playback({ causes: [{ domain: 'java.net.ConnectException' }] }),
    true,
  ],
  [
    'a refused playback',
    playback({ httpStatus: 503, causes: [{ domain: 'java.net.ConnectException' }] }),
    false,
  ],
])('knows whether %s is worth a report', (_what, error, ignorable) => {
  expect(isIgnorableFaultError(error)).toBe(ignorable)
})
