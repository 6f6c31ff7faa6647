// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import { playedHaptics } from '@/platform/haptics/index.node'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import { MasteryAction } from './MasteryAction'
import type { MasteryActionProps } from './MasteryAction'

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const button = () => screen.getByRole('button')
const label = () => button().getAttribute('aria-label')

beforeEach(() => {
  simulateAppState('active')
  simulateReducedMotion(false)
  playedHaptics.length = 0
})
vi.useFakeTimers() // for the whole file: haptics remember when they last played
afterEach(cleanup)

async function pressed(props: Partial<MasteryActionProps> = {}) {
  const calls = { onUndo: vi.fn(), onError: vi.fn(), onFinished: vi.fn() }
  const action = (enabled: boolean) => (
    <MasteryAction
      mastered={false}
      enabled={enabled}
      onConfirm={(finish) => finish().then(calls.onFinished)}
      onUndo={calls.onUndo}
      onError={calls.onError}
      {...props}
    />
  )
  const { rerender } = render(action(true))
  await pass(5000)
  fireEvent.click(button())
  return { ...calls, leave: () => rerender(action(false)) }
}

it.each([
  { reduced: false, hapticMs: 260 },
  { reduced: true, hapticMs: 0 },
])('is felt after $hapticMs ms, and holds the writer 560 more', async ({ reduced, hapticMs }) => {
  simulateReducedMotion(reduced)
  const { onFinished } = await pressed()
  expect([label(), playedHaptics]).toEqual(['已掌握', []])
  await pass(hapticMs)
  expect(playedHaptics).toEqual(['CONFIRM'])
  await pass(559)
  expect(screen.queryByTestId('animation-Preview') !== null).toBe(!reduced)
  expect(onFinished).not.toHaveBeenCalled()
  await pass(1)
  expect(onFinished).toHaveBeenCalledOnce()
})

it.each(['page', 'application'])('lets the writer go on when the %s is left', async (what) => {
  const { onFinished, leave } = await pressed()
  if (what === 'page') leave()
  else act(() => simulateAppState('background'))
  await pass(0)
  expect(onFinished).toHaveBeenCalledOnce()
  await pass(1000)
  expect(playedHaptics).toEqual([])
})

it('says that it is saving, and reports a write that fails', async () => {
  const write = Promise.withResolvers<void>()
  const { onError } = await pressed({ onConfirm: () => write.promise })
  expect(label()).toBe('保存中')
  write.reject('full')
  await pass(0)
  expect([label(), onError.mock.calls, playedHaptics]).toEqual(['掌握', [['full']], ['REJECT']])
})

it('takes a mark back without a celebration', async () => {
  const { onUndo } = await pressed({ mastered: true })
  await pass(1000)
  expect([onUndo.mock.calls.length, playedHaptics]).toEqual([1, ['CONTEXT_CLICK']])
})
