// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { View } from 'react-native'
import { expect, it, vi } from 'vitest'
import { useSheetMotion } from './useSheetMotion'

// In a test, animations would end as they begin.
vi.hoisted(() => vi.stubEnv('NODE_ENV', 'development'))

const onClosed = vi.fn()

function Sheet({ isOpen }: { isOpen: boolean }) {
  const motion = useSheetMotion({ isOpen, height: 500, onClosed, onDraggedAway: () => {} })
  return <View testID="header" {...motion.panHandlers} />
}

it('closes also when a finger comes down on it meanwhile', () => {
  vi.useFakeTimers()
  const pass = (ms: number) => act(() => vi.advanceTimersByTime(ms))
  const { rerender } = render(<Sheet isOpen />)
  // Outlasts the slide of 260 ms, so the sheet is fully in before it is told to close.
  pass(500)
  rerender(<Sheet isOpen={false} />)
  // Only 100 of the 260 ms have passed, so the sheet is still on its way out.
  pass(100)
  expect(onClosed).not.toHaveBeenCalled()
  const header = screen.getByTestId('header')
  // While closing, the hook returns no pan handlers, so this drag doesn't reach the running slide.
  fireEvent.mouseDown(header, { clientY: 0, buttons: 1 })
  fireEvent.mouseMove(header, { clientY: 10, buttons: 1 })
  fireEvent.mouseUp(header, { clientY: 10 })
  pass(1000)
  // Exactly once: the slide ended and reported it, and the drag added no second call.
  expect(onClosed).toHaveBeenCalledTimes(1)
})
