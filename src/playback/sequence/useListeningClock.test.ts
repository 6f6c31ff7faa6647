// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { recordListening } from '@/learning/progress/learningEvents'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { simulateAppState } from '@/platform/app-state/index.node'
import { useListeningClock } from './useListeningClock'

let recorded: number[]
let signOut: () => void

beforeEach(() => {
  vi.useFakeTimers()
  recorded = []
  // Replaces emit, so that only the elapsed times are kept and nothing is really recorded.
  vi.spyOn(recordListening, 'emit').mockImplementation(({ elapsedMs }) => recorded.push(elapsedMs))
  signOut = bindAccessTokenProvider(() => 'token', 'me', 'session', null)
})
afterEach(() => {
  // Unmounting comes first, while the fake timers are still in place and the learner is still
  // signed in.
  cleanup()
  signOut()
  vi.useRealTimers()
})

const showPage = () =>
  renderHook((counting) => useListeningClock('me', 'space', counting), { initialProps: true })

// The ticks reach 150 000 ms and emit at each full minute; the flush on unmount adds the last 400
// ms to the remaining 30 000.
it('records each minute, and the rest on leaving', () => {
  const { unmount } = showPage()
  vi.advanceTimersByTime(150_400)
  unmount()
  expect(recorded).toEqual([60_000, 60_000, 30_400])
})

// Each stop flushes what was counted: 1500 by the sheet, 2000 by the background. After the clock
// jumps 9 seconds, the first tick sees a gap of 10 seconds and counts nothing, so 3 of the last 4
// seconds remain.
it('counts nothing under a sheet, in the background, or while it was suspended', () => {
  const { rerender, unmount } = showPage()
  vi.advanceTimersByTime(1500)
  rerender(false)
  vi.advanceTimersByTime(9000)
  rerender(true)
  vi.advanceTimersByTime(2000)
  simulateAppState('background')
  vi.advanceTimersByTime(9000)
  simulateAppState('active')
  vi.setSystemTime(Date.now() + 9000)
  vi.advanceTimersByTime(4000)
  unmount()
  expect(recorded).toEqual([1500, 2000, 3000])
})

it('drops what was not recorded when the learner signs out', () => {
  showPage()
  vi.advanceTimersByTime(30_000)
  // Signing out changes the owner before the clock is torn down, so its last flush drops the 30
  // seconds.
  act(signOut)
  vi.advanceTimersByTime(90_000)
  expect(recorded).toEqual([])
})
