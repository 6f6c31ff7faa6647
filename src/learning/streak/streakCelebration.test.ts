// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import { projectStreakCelebration } from './projectStreakCelebration'
import { useStreakFeedback, type StreakFeedbackInputs } from './useStreakFeedback'

const streak = (current: number, today = '2026-09-09') => ({
  today,
  days: [today],
  current,
  longest: current,
})

it.each([
  [1, 'first', 3, '09'],
  [2, 'daily', null, '08'],
  [3, 'three', 7, '07'],
  [7, 'week', 14, '03'],
  [14, 'fortnight', 30, '03'],
  [30, 'month', null, '08'],
  [31, 'first', 33, '07'],
  [44, 'fortnight', 60, '08'],
  [60, 'month', null, '06'],
  [61, 'daily', 63, '05'],
  [90, 'daily', null, '04'],
])('celebrates day %i as "%s" with the next goal %s', (current, stage, nextGoal, weekStart) => {
  expect(projectStreakCelebration(streak(current))).toMatchObject({
    stage,
    nextGoal,
    weekStart: `2026-09-${weekStart}`,
  })
})

describe('the notice', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => {
    vi.useRealTimers()
    act(() => simulateAppState('active'))
  })

  function mount(first: Partial<StreakFeedbackInputs> = {}) {
    const acknowledge = vi.fn()
    const inputs = { data: streak(3), pending: true, active: true, blocked: false, acknowledge }
    const hook = renderHook(useStreakFeedback, { initialProps: { ...inputs, ...first } })
    const shownAfter = (change: Partial<StreakFeedbackInputs> = {}) => {
      hook.rerender({ ...inputs, ...change })
      act(() => void vi.runAllTimers())
      return hook.result.current.notice?.data.streak.today
    }
    return { acknowledge, shownAfter, close: () => act(hook.result.current.close) }
  }

  it.each([
    { blocked: true },
    { active: false },
    { pending: false },
    { data: { ...streak(3), days: [] } },
  ])('waits while %o, and is acknowledged when it appears', (reason) => {
    const { acknowledge, shownAfter } = mount(reason)
    expect(shownAfter(reason)).toBeUndefined()
    expect(acknowledge).not.toHaveBeenCalled()
    expect(shownAfter()).toBe('2026-09-09')
    expect(shownAfter({ pending: false, blocked: true })).toBe('2026-09-09')
    expect(acknowledge.mock.calls).toEqual([['2026-09-09']])
  })

  it('comes once a day, however it was ended', () => {
    const { shownAfter, close } = mount()
    shownAfter()
    act(() => simulateAppState('background'))
    act(() => simulateAppState('active'))
    expect(shownAfter()).toBeUndefined()
    const data = streak(4, '2026-09-10')
    expect(shownAfter({ data })).toBe('2026-09-10')
    close()
    expect(shownAfter({ data })).toBeUndefined()
  })

  it('goes when the learning day ends', () => {
    const { shownAfter } = mount()
    shownAfter()
    expect(shownAfter({ data: { ...streak(3), today: '2026-09-10' } })).toBeUndefined()
  })
})
