// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import { phoneWindows } from '@/ui/phoneModal.fixture'
import { sampleLevel, sampleNode, samplePatternProps, sampleUnit } from '../samplePath.fixture'
import { CourseSelectionWindow } from './CourseSelectionWindow'

vi.mock('react-native', async (original) => ({
  ...(await original<object>()),
  Modal: (await import('@/ui/phoneModal.fixture')).Modal,
}))

beforeEach(() => {
  vi.useFakeTimers()
  phoneWindows.reset()
})
afterEach(() => {
  cleanup()
  simulateReducedMotion(false)
})

/** Until all has stopped moving. What a timer has changed is drawn when its `act` ends. */
async function settle() {
  for (let turn = 0; turn < 4; turn += 1) await act(() => vi.advanceTimersByTimeAsync(500))
}
const question = () => screen.queryByTestId('course-stage-jump-dialog')

/** Opens the list, and in it the question before a stage far ahead. */
async function askToJump() {
  const levels = ['first', 'second', 'third'].map((id) =>
    sampleLevel(id, [sampleUnit(`${id} unit`, [sampleNode(id)])]),
  )
  const { stages, courseId, levelId } = samplePatternProps({ levels })
  function Stages() {
    const [open, setOpen] = useState(true)
    const close = () => setOpen(false)
    const selection = { stages, courseId, levelId, onSelect: close }
    return <CourseSelectionWindow open={open} onClose={close} {...selection} />
  }
  render(<Stages />)
  await settle()
  fireEvent.click(screen.getByTestId('course-level-third'))
  await settle()
  expect(question()).not.toBeNull()
}

it.each([true, false])(
  'leaves no window behind on an iPhone when a later stage is chosen, with reduced motion: %s',
  async (reduced) => {
    simulateReducedMotion(reduced)
    await askToJump()
    fireEvent.click(screen.getByTestId('course-stage-confirm'))
    await settle()
    expect(phoneWindows.open()).toEqual([])
  },
)

it('closes the question when Android goes back, and then the list', async () => {
  await askToJump()
  act(() => phoneWindows.pressBack())
  expect([question(), phoneWindows.open().length]).toEqual([null, 1])
  act(() => phoneWindows.pressBack())
  await settle()
  expect(phoneWindows.open()).toEqual([])
})
