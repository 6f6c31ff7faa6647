import { act, cleanup, fireEvent, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, beforeEach, vi } from 'vitest'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import { subscribeOnboardingFeedback } from './feedback/onboardingFeedback'

/** Gives a test file a clock of its own. Returns the ids of the cues that a test has played. */
export function setUpShowcase(): string[] {
  const cues: string[] = []
  beforeEach(() => {
    vi.useFakeTimers()
    cues.length = 0
    return subscribeOnboardingFeedback(({ id }) => void cues.push(id))
  })
  afterEach(() => {
    cleanup()
    simulateReducedMotion(false)
    vi.useRealTimers()
  })
  return cues
}

export const wrapper = ({ children }: { children: ReactNode }) => (
  <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
    {children}
  </SafeAreaInsetsContext>
)

/** Frame by frame, so that what one frame sets is rendered before the next. */
export async function pass(ms: number): Promise<void> {
  for (let left = ms; left >= 0; left -= 16) {
    await act(() => vi.advanceTimersByTimeAsync(Math.min(16, left)))
  }
}

export const press = (testID: string) => fireEvent.click(screen.getByTestId(testID))

/** Drags slowly, and comes to rest. Returns what lets go. */
export async function hold(element: Element, { x = 0, y = 0 }): Promise<() => void> {
  const at = (share: number) => ({ clientX: 200 + x * share, clientY: 300 + y * share, buttons: 1 })
  fireEvent.mouseDown(element, at(0))
  for (const share of [0.25, 0.5, 0.75, 1]) {
    await pass(32)
    fireEvent.mouseMove(element, at(share))
  }
  await pass(200)
  return () => void fireEvent.mouseUp(element, at(1))
}
