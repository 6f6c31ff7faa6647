import { expect, it, vi } from 'vitest'
import { simulateMemoryWarning } from '@/platform/app-state'
import { subscribeToMemoryPressure } from './memoryPressure'

it('listens to the system only while somebody listens here', () => {
  expect(simulateMemoryWarning()).toBe(false)
  const first = vi.fn()
  const second = vi.fn()
  const stops = [subscribeToMemoryPressure(first), subscribeToMemoryPressure(second)]
  stops[0]!()
  expect(simulateMemoryWarning()).toBe(true)
  stops[1]!()
  stops[1]!()
  expect(simulateMemoryWarning()).toBe(false)
  expect([first, second].map((spy) => spy.mock.calls.length)).toEqual([0, 1])
})
