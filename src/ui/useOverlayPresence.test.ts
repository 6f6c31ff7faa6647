// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { useOverlayPresence } from './useOverlayPresence'

// In the last row 'closed' arrives while the overlay is open: the record turns to unmounted, but
// `open` keeps it mounted until 'close', which then removes it at once.
it.each([
  { steps: ['open', 'close'], mounted: true, why: 'it is still on its way out' },
  { steps: ['open', 'close', 'closed'], mounted: false, why: 'its way out has ended' },
  { steps: ['open', 'close', 'open', 'closed'], mounted: true, why: 'it was opened again' },
  { steps: ['open', 'closed', 'close'], mounted: false, why: 'its end was told before' },
])('after $steps is mounted: $mounted, since $why', ({ steps, mounted }) => {
  const { result, rerender } = renderHook(useOverlayPresence, { initialProps: false })
  // Taken from the first render and used to the end. The final comparison also fails if a later
  // render returns another function.
  const { onClosed } = result.current
  for (const step of steps) {
    if (step === 'closed') act(onClosed)
    else rerender(step === 'open')
  }
  expect(result.current).toEqual({ mounted, onClosed })
})
