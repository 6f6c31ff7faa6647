// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { t } from '@/i18n/translator'
import { predictMemoryStep } from '@/learning/recall/memoryTier'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import { formatMemoryOutcomeInline } from './ladderTexts'
import { MemoryPromotionRibbon } from './promotions'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
  simulateReducedMotion(false)
})

const STRONGER = '更牢了 · 再答对 {{count}} 次掌握 · {{days}} 天后见'
const ALMOST = '快掌握了 · 再答对 {{count}} 次掌握 · {{days}} 天后见'

it.each([
  { from: 1, given: null, line: STRONGER, count: 2, days: 4, toneClass: 'text-action' },
  { from: 2, given: null, line: ALMOST, count: 1, days: 16, toneClass: 'text-known' },
  { from: 2, given: 9, line: ALMOST, count: 1, days: 9, toneClass: 'text-known' },
] as const)('tells what is left after a rise from $from', ({ from, given, line, ...told }) => {
  const step = { ...predictMemoryStep(from, 'passed'), nextScheduledDays: given }
  const { count, days, toneClass } = told
  expect(formatMemoryOutcomeInline(step)).toEqual({ text: t(line, { count, days }), toneClass })
})

it.each([false, true])(
  'closes the ring at the pop, and begins again on a press (reduced motion: %s)',
  async (reduced) => {
    vi.useFakeTimers()
    simulateReducedMotion(reduced)
    const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
    const onReplay = vi.fn()
    const { container } = render(
      <MemoryPromotionRibbon outcome={predictMemoryStep(3, 'passed')} onReplay={onReplay} />,
    )
    const isClosed = () => container.querySelector('circle') !== null
    await pass(239)
    expect(isClosed()).toBe(false)
    await pass(1)
    expect(isClosed()).toBe(true)

    fireEvent.click(screen.getByRole('button'))
    await pass(239)
    expect([isClosed(), onReplay.mock.calls.length]).toEqual([false, 1])
    await pass(1)
    expect(isClosed()).toBe(true)
  },
)
