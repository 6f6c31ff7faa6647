// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import { computePose } from './computePose'
import { useFoxPose } from './useFoxPose'

beforeEach(() => void vi.useFakeTimers())
// Unmounts while the fake clock is still in place, so the frame loop ends before real timers
// return.
afterEach(() => {
  cleanup()
  simulateReducedMotion(false)
  vi.useRealTimers()
})

const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const fox = (reactKey = 0) =>
  renderHook((props) => useFoxPose(props.mood, props.reactKey), {
    initialProps: { mood: 'wave', reactKey },
  })

it('is glad for a moment at every new key above 0, through a change of mood', async () => {
  const { result, rerender } = fox(3)
  // Just past the middle of the 560 ms reaction, where its sine is about 0.999.
  await wait(288)
  expect(result.current.reactPulse).toBeGreaterThan(0.99)
  rerender({ mood: 'wave', reactKey: 4 })
  await wait(192)
  // The new mood restarts the elapsed time but not the reaction: 192 + 96 is again 288 ms after
  // the key, while elapsed reads only 0.096.
  rerender({ mood: 'listen', reactKey: 4 })
  await wait(96)
  expect(result.current.reactPulse).toBeGreaterThan(0.99)
  expect(result.current.elapsed).toBeCloseTo(0.096)
  await wait(288)
  rerender({ mood: 'listen', reactKey: 0 })
  await wait(100)
  expect(result.current.reactPulse).toBe(0)
})

it('stands still and asks for no frames once the system wants less motion', async () => {
  const { result, rerender } = fox()
  await wait(1000)
  act(() => simulateReducedMotion(true))
  rerender({ mood: 'wave', reactKey: 1 })
  await wait(200)
  // The still moment replaces the running one, and the raised key adds no joy to it.
  expect(result.current).toEqual(computePose('wave', 0.4, 0))
  expect(vi.getTimerCount()).toBe(0)
})
