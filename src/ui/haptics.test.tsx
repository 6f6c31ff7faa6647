// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import { playedHaptics, simulateHaptics } from '@/platform/haptics/index.node'
import {
  cancelHaptics,
  captureHaptics,
  createBoundaryFeedback,
  useHapticLifecycle,
  useHapticScope,
} from './haptics'
import type { HapticKind } from './haptics'

beforeEach(() => {
  // Every test starts long after the last one, so no gap reaches across.
  vi.useFakeTimers({ now: Date.now() + 10_000 })
  simulateAppState('active')
  simulateHaptics({})
})

describe('captureHaptics', () => {
  it('plays a gesture once, and different keys each', () => {
    const { emit } = captureHaptics()
    expect([emit('press'), emit('press'), emit('press', 'a')]).toEqual([true, false, true])
  })

  it.each<[HapticKind, number]>([
    ['press', 60],
    ['boundary', 200],
    ['success', 1000],
  ])('keeps %s %i ms apart', (kind, gap) => {
    const tap = () => captureHaptics().emit(kind, 'same')
    expect(tap()).toBe(true)
    vi.advanceTimersByTime(gap - 1)
    expect(tap()).toBe(false)
    vi.advanceTimersByTime(1)
    expect(tap()).toBe(true)
  })

  it('shares the gap of successes and boundaries between all keys, that of presses by key', () => {
    const tap = (kind: HapticKind, key: string) => captureHaptics().emit(kind, key)
    expect([tap('success', 'a'), tap('success', 'b')]).toEqual([true, false])
    expect([tap('press', 'a'), tap('press', 'b')]).toEqual([true, true])
  })

  it('uses a key up even when the gap silenced it', () => {
    captureHaptics().emit('press')
    const late = captureHaptics()
    expect(late.emit('press')).toBe(false)
    vi.advanceTimersByTime(500)
    expect(late.emit('press')).toBe(false)
  })

  it('stays silent once the learner has gone elsewhere, for good', () => {
    simulateAppState('background')
    const fromBackground = captureHaptics()
    simulateAppState('active')
    const cancelled = captureHaptics()
    cancelHaptics()
    const outdated = captureHaptics(() => false)
    expect([fromBackground, cancelled, outdated].map(({ emit }) => emit('press'))).toEqual([
      false,
      false,
      false,
    ])
    expect(captureHaptics().emit('press')).toBe(true)
  })

  it.each([
    [29, ['LONG_PRESS', 'LONG_PRESS', 'CLOCK_TICK']],
    [33, ['CONFIRM', 'REJECT', 'CLOCK_TICK']],
    [34, ['CONFIRM', 'REJECT', 'SEGMENT_TICK']],
  ])('takes what API level %i offers', (apiLevel, patterns) => {
    simulateHaptics({ apiLevel })
    const { emit } = captureHaptics()
    emit('success')
    emit('reject')
    emit('selection')
    expect(playedHaptics).toEqual(patterns)
  })

  it('answers false when the device fails at once, and lives with a later failure', () => {
    simulateHaptics({ failure: 'at once' })
    expect(captureHaptics().emit('press', 'a')).toBe(false)
    simulateHaptics({ failure: 'later' })
    expect(captureHaptics().emit('press', 'b')).toBe(true)
  })
})

describe('useHapticScope', () => {
  it('ends what was captured before a change, even when it is live again', () => {
    const { result, rerender, unmount } = renderHook(
      ({ live, item }) => useHapticScope(live, item),
      { initialProps: { live: false, item: 1 } },
    )
    const scope = result.current
    const captured = [scope.capture()]
    for (const props of [
      { live: true, item: 1 },
      { live: true, item: 2 },
      { live: false, item: 2 },
      { live: true, item: 2 },
    ]) {
      rerender(props)
      captured.push(scope.capture())
    }
    expect(result.current).toBe(scope)
    expect(captured.map(({ emit }, index) => emit('press', `${index}`))).toEqual([
      false,
      false,
      false,
      false,
      true,
    ])
    const last = scope.capture()
    unmount()
    expect(last.emit('press', 'last')).toBe(false)
  })
})

it('lets no feedback outlive a change of route or of the application state', () => {
  const { rerender, unmount } = renderHook(useHapticLifecycle, { initialProps: '/path' })
  const captured = [captureHaptics()]
  rerender('/word')
  captured.push(captureHaptics())
  simulateAppState('inactive')
  simulateAppState('active')
  captured.push(captureHaptics())
  unmount()
  expect(captured.map(({ emit }, index) => emit('press', `${index}`))).toEqual([
    false,
    false,
    false,
  ])
})

it('reports an edge when it is reached, and again only after it was left', () => {
  const edges = createBoundaryFeedback()
  const reached: (string | null)[] = []
  const enter = (edge: string | null) => edges.enter(edge, () => reached.push(edge))
  for (const edge of ['left', 'left', 'right', null, 'right']) enter(edge)
  edges.reset()
  enter('right')
  expect(reached).toEqual(['left', 'right', 'right', 'right'])
})
