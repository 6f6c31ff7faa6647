// @vitest-environment jsdom
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { splash } from '@/platform/splash'
import { releaseStartup } from './startup'
import { StartupContent } from './StartupContent'
import { StartupSurface } from './StartupSurface'
import { useStartupHold } from './useStartupHold'

// Nothing is laid out in this environment: whatever is observed is reported once.
class LaidOut {
  constructor(private readonly report: (entries: { target: Element }[]) => void) {}
  /**
   * Reports in a microtask, after observe has returned, as a real observer wouldn't call back in
   * the middle of the call either.
   */
  observe = (target: Element) => queueMicrotask(() => this.report([{ target }]))
  unobserve = () => {}
  disconnect = () => {}
}
vi.stubGlobal('ResizeObserver', LaidOut)

// Has to run before the next test. The release is kept in the module and never undone, and once it
// has happened the hold would start as false.
it('holds back what isn’t known behind the picture only, and only once', () => {
  const { result, rerender } = renderHook(useStartupHold, { initialProps: true })
  expect(result.current).toBe(true)
  rerender(false)
  expect(result.current).toBe(false)
  rerender(true)
  expect(result.current).toBe(false)
})

it('shows one picture from launch until the first screen is finished', async () => {
  // Only the first hide fails; later calls reach the real method.
  const hideNative = vi.spyOn(splash, 'hide').mockRejectedValueOnce(new Error('no window yet'))
  const draw = (ready: boolean) => (
    <StartupSurface overlay={<p>update now</p>}>
      <StartupContent ready={ready}>
        <p>words</p>
      </StartupContent>
    </StartupSurface>
  )
  const { rerender } = render(draw(false))
  const artwork = screen.getByTestId('startup-artwork')
  const overlay = artwork.compareDocumentPosition(screen.getByText('update now'))
  expect(overlay).toBe(Node.DOCUMENT_POSITION_FOLLOWING) // a blocking screen lies above it

  // Loading the picture asks for the native splash to be hidden. The rejection clears the
  // remembered attempt, which is what lets the release try again.
  fireEvent.load(artwork.querySelector('img')!)
  await waitFor(() => expect(hideNative).toHaveBeenCalledTimes(1))

  rerender(draw(true))
  await waitFor(() => expect(screen.queryByTestId('startup-artwork')).toBeNull())
  expect(hideNative).toHaveBeenCalledTimes(2) // the first time failed

  // A second release finds the successful attempt still remembered, so the count stays at 2.
  act(releaseStartup)
  expect(hideNative).toHaveBeenCalledTimes(2)
})
