// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { subscribeOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { SetupButton } from './SetupButton'
import { SetupOptionCard } from './SetupOptionCard'
import { setupButtonHeight, setupType } from './setupVisuals'

afterEach(cleanup)

it.each([
  { height: 570, role: 'heading', size: 18, line: 26.1, button: 46 },
  { height: 571, role: 'heading', size: 20, line: 29, button: 50 },
  { height: 670, role: 'emoji', size: 28, line: 36.4, button: 50 },
  { height: 671, role: 'display', size: 46, line: 52.9, button: 52 },
  { height: NaN, role: 'caption', size: 13, line: 18.85, button: 44 },
] as const)(
  'sizes $role and buttons in a window of $height',
  ({ height, role, size, line, button }) => {
    expect(setupType(height, role)).toMatchObject({
      fontSize: size,
      lineHeight: expect.closeTo(line),
    })
    expect(setupButtonHeight(height)).toBe(button)
  },
)

const card = (props: object) => (onPress: () => void) => (
  <SetupOptionCard title="it" selected={false} onPress={onPress} {...props} />
)
const button = (props: object) => (onPress: () => void) => (
  <SetupButton onPress={onPress} {...props}>
    it
  </SetupButton>
)

it.each([
  { what: 'a primary button', draw: button({}), cue: 'commit' },
  { what: 'an outlined button', draw: button({ variant: 'outline' }), cue: 'tick' },
  { what: 'a disabled button', draw: button({ disabled: true }), cue: undefined },
  { what: 'the selected single choice', draw: card({ selected: true }), cue: 'tick' },
  {
    what: 'one of several choices',
    draw: card({ selected: true, multiSelect: true }),
    cue: 'tick_soft',
  },
  { what: 'a locked card', draw: card({ locked: true }), cue: undefined },
])('$what sounds $cue at the touch, and acts at the release', async ({ draw, cue }) => {
  vi.useFakeTimers()
  const cues: string[] = []
  const stop = subscribeOnboardingFeedback(({ id }) => void cues.push(id))
  const onPress = vi.fn()
  render(draw(onPress))
  fireEvent.mouseDown(screen.getByText('it'))
  await vi.advanceTimersByTimeAsync(100)
  expect([cues[0], onPress.mock.calls.length]).toEqual([cue, 0])
  fireEvent.mouseUp(screen.getByText('it'))
  fireEvent.click(screen.getByText('it'))
  expect(onPress).toHaveBeenCalledTimes(cue ? 1 : 0)
  stop()
  vi.useRealTimers()
})
