// @vitest-environment jsdom
import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setDeviceForeground, setDeviceNetwork } from '@/lib/device/deviceEnvironment'
import { NetworkUnavailableError } from '@/lib/errors/requestErrors'
import { useNetworkReadRecovery, type ReadRecovery } from './useNetworkReadRecovery'

type Change = (change: Partial<ReadRecovery>) => void
/**
 * Without a failure of its own a case gets a NetworkUnavailableError, which counts as recoverable.
 * `meanwhile` acts while the retry is still waiting for its delay.
 */
type Case = { why: string; retries: number; meanwhile?: (change: Change) => void; failure?: Error }

beforeEach(() => {
  vi.useFakeTimers()
  setDeviceForeground(true)
  // The hook notes the connection when it mounts and reacts to a change of it. Had the test
  // started connected, going to 'wifi' would be no change and no retry would be scheduled.
  setDeviceNetwork('none', false)
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

it.each<Case>([
  { why: 'the connection holds', retries: 1 },
  { why: 'the screen was only drawn again', retries: 1, meanwhile: (change) => change({}) },
  {
    why: 'the connection drops again',
    retries: 0,
    meanwhile: () => setDeviceNetwork('none', false),
  },
  { why: 'the learner leaves', retries: 0, meanwhile: () => setDeviceForeground(false) },
  { why: 'it is another read now', retries: 0, meanwhile: (change) => change({ identity: 2 }) },
  { why: 'it may no longer', retries: 0, meanwhile: (change) => change({ canRetry: () => false }) },
  {
    why: 'it has failed anew',
    retries: 0,
    // Same class and same meaning, but another object: the pending retry belongs to the failure it
    // was scheduled for, compared by identity.
    meanwhile: (change) => change({ failure: new NetworkUnavailableError() }),
  },
  { why: 'the network was not the reason', retries: 0, failure: new Error('Not found.') },
])('retries $retries times when $why', ({ retries, meanwhile, failure }) => {
  const retry = vi.fn()
  const initialProps: ReadRecovery = {
    identity: 1,
    active: true,
    failure: failure ?? new NetworkUnavailableError(),
    retry,
  }
  const { rerender } = renderHook(useNetworkReadRecovery, { initialProps })
  setDeviceNetwork('wifi', true)
  // One millisecond short of the 500 ms delay, so the timer is set but has not fired when
  // `meanwhile` runs.
  vi.advanceTimersByTime(499)
  expect(retry).not.toHaveBeenCalled()
  // Spreading `initialProps` keeps the same failure object, so `change({})` is a plain redraw that
  // must not cancel the timer.
  meanwhile?.((change) => rerender({ ...initialProps, ...change }))
  vi.advanceTimersByTime(5000)
  expect(retry).toHaveBeenCalledTimes(retries)
})
