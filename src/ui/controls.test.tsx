// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { playedHaptics, simulateHaptics } from '@/platform/haptics/index.node'
import { AppButton } from './AppButton'
import { AwaitingIndicator } from './AwaitingIndicator'
import { Button } from './Button'
import type { ButtonLook } from './Button'
import { Chip } from './Chip'
import { CourseAction } from './CourseActionButton'
import { courseFeedbackDragOffset, courseFeedbackDragTarget } from './courseFeedback'
import { Input } from './Input'
import { ModalPanel } from './ModalPanel'
import { InlineNotice, NoticeButton } from './notices/notices'
import { Text } from './Text'

// The current time is read before the call, so the new clock starts ten seconds beyond it.
beforeEach(() => {
  vi.useFakeTimers({ now: Date.now() + 10_000 })
  simulateHaptics({})
})
// Controls left mounted by an earlier test would make getByRole find several buttons and throw.
afterEach(cleanup)

const nothing = () => {}

describe('Button', () => {
  // Reads the classes of the text element, not of the button around it, since the label style has
  // to arrive there.
  const labelOf = (look: ButtonLook) => {
    render(
      <Button {...look}>
        <Text>Go</Text>
      </Button>,
    )
    return screen.getByText('Go').className
  }
  // Each pattern wants its classes side by side in this order, so a reordered class list fails as
  // well as a missing class.
  it.each<[ButtonLook, RegExp]>([
    [{}, /text-ui-label font-semibold text-action-foreground/],
    [{ variant: 'secondary', size: 'status' }, /text-ink font-semibold text-ui-footnote/],
  ])('%j hands its label style to the text inside', (look, classes) => {
    expect(labelOf(look)).toMatch(classes)
  })

  // The press style comes from the caller here, and even that has to go. The check for bg-fill
  // makes sure that the normal look of the variant is kept.
  it('shows no press while it is disabled', () => {
    render(<Button variant="secondary" disabled className="active:opacity-50" />)
    const classes = screen.getByRole('button').className
    expect(classes).toMatch(/bg-fill/)
    expect(classes).not.toMatch(/active:/)
  })
})

// Each row holds a function instead of an element, so that the mock created inside the test can be
// passed in. AppButton takes isDisabled where the others take disabled.
it.each([
  ['Button', (onPress: () => void) => <Button disabled onPress={onPress} />],
  ['AppButton', (onPress: () => void) => <AppButton isDisabled onPress={onPress} />],
  ['Chip', (onPress: () => void) => <Chip label="" selected disabled onPress={onPress} />],
  ['CourseAction', (onPress: () => void) => <CourseAction label="" disabled onPress={onPress} />],
  ['NoticeButton', (onPress: () => void) => <NoticeButton label="" disabled onPress={onPress} />],
])('%s does nothing while disabled, and says so', (_, draw) => {
  const onPress = vi.fn()
  render(draw(onPress))
  const button = screen.getByRole('button')
  fireEvent.click(button)
  expect(onPress).not.toHaveBeenCalled()
  // Compared with the string, because a missing attribute reads as null and has to fail too.
  expect(button.getAttribute('aria-disabled')).toBe('true')
})

describe('CourseAction', () => {
  it('is felt the moment it is touched, or heard where it has a sound', () => {
    const sound = vi.fn()
    const { rerender } = render(<CourseAction label="Go on" onPress={nothing} />)
    // Presses and lets go without sending a click. The 200 ms in between give a press start that
    // waits on a timer the chance to run, and act applies the updates it causes.
    const touch = () => {
      fireEvent.mouseDown(screen.getByRole('button'))
      act(() => vi.advanceTimersByTime(200))
      fireEvent.mouseUp(screen.getByRole('button'))
    }
    touch()
    // The whole list is compared, so a second haptic for the same touch would fail.
    expect(playedHaptics).toEqual(['CONTEXT_CLICK'])
    rerender(<CourseAction label="Go on" onPress={nothing} onPressInSound={sound} />)
    touch()
    expect(sound).toHaveBeenCalledOnce()
    // Still one from the first touch: the sound takes the place of the haptic and is not added to
    // it.
    expect(playedHaptics).toHaveLength(1)
  })

  // With a height of 300 and 100 left visible the sheet can travel 200, so a slow release turns at
  // 100, which already counts as lowered. A speed of 800 either way overrules the position. In the
  // last row all 300 stay visible, so there is no travel and even a fling ends at 0.
  it.each([
    { offset: 90, velocity: 0, visible: 100, target: 0 },
    { offset: 100, velocity: 0, visible: 100, target: 200 },
    { offset: 0, velocity: 800, visible: 100, target: 200 },
    { offset: 200, velocity: -800, visible: 100, target: 0 },
    { offset: 200, velocity: 900, visible: 300, target: 0 },
  ])('settles its sheet from $offset at speed $velocity on $target', (drag) => {
    expect(courseFeedbackDragTarget(drag.offset, 300, drag.velocity, drag.visible)).toBe(
      drag.target,
    )
  })

  // Starting from 50, the sums are -30, 80 and 950, which are held between 0 and the height of
  // 300. A negative height counts as 0 and leaves no room to move.
  it('keeps a dragged sheet between raised and gone', () => {
    const offset = (by: number, height = 300) => courseFeedbackDragOffset(50, by, height)
    expect([offset(-80), offset(30), offset(900), offset(30, -5)]).toEqual([0, 80, 300, 0])
  })
})

describe('AwaitingIndicator', () => {
  // The indicator has to appear after 300 ms. Switching it off at 250 ms must start the count
  // again: otherwise the 299 ms that follow would bring the total to 549 and show it too early.
  it('is seen only when a wait is long enough to be noticed', () => {
    const isShown = () => screen.queryByRole('progressbar') !== null
    const { rerender } = render(<AwaitingIndicator />)
    act(() => vi.advanceTimersByTime(250))
    expect(isShown()).toBe(false)
    rerender(<AwaitingIndicator active={false} />)
    rerender(<AwaitingIndicator />)
    act(() => vi.advanceTimersByTime(299))
    expect(isShown()).toBe(false)
    act(() => vi.advanceTimersByTime(1))
    expect(isShown()).toBe(true)
  })
})

describe('ModalPanel', () => {
  // The inset is not simply added to the padding: 34 more points of inset raise it by only 20,
  // from 18 to 38.
  it.each([
    [0, '18px'],
    [34, '38px'],
  ])('keeps clear of a bottom inset of %i', (bottom, padding) => {
    render(
      <SafeAreaInsetsContext value={{ top: 0, left: 0, right: 0, bottom }}>
        <ModalPanel visible title="Goal" onClose={nothing} />
      </SafeAreaInsetsContext>,
    )
    // The panel is found by climbing from its title to the nearest element with the class
    // bg-sheet, so renaming that class breaks this test.
    const panel = screen.getByRole('heading').closest<HTMLElement>('.bg-sheet')
    expect(panel?.style.paddingBottom).toBe(padding)
  })

  // The mock leaves visible set, so the heading must still be there after both calls: hiding the
  // panel is up to its owner.
  it('only asks to be closed', () => {
    const onClose = vi.fn()
    render(<ModalPanel visible title="Goal" onClose={onClose} />)
    for (const button of screen.getAllByRole('button')) fireEvent.click(button)
    expect(onClose).toHaveBeenCalledTimes(2)
    expect(screen.queryByRole('heading')).not.toBeNull()
  })
})

it('offers an action beside errors only', () => {
  const action = { label: 'Retry', onPress: nothing }
  const { rerender } = render(<InlineNotice action={action}>Failed</InlineNotice>)
  expect(screen.queryByRole('button', { name: 'Retry' })).not.toBeNull()
  rerender(
    <InlineNotice tone="success" action={action}>
      Saved
    </InlineNotice>,
  )
  // Searches without a name, so a button with any other label would fail as well.
  expect(screen.queryByRole('button')).toBeNull()
})

// The last pattern looks for border as a whole class, because border-0 is expected to be there.
// The defaults must be gone from the list, not merely followed by the caller's classes.
it('lets a caller strip the box of a field', () => {
  render(<Input aria-label="Mail" className="rounded-none border-0 bg-transparent px-0" />)
  const classes = screen.getByRole('textbox').className
  expect(classes).toMatch(/border-0/)
  expect(classes).not.toMatch(/rounded-group|bg-canvas|px-3|(^| )border( |$)/)
})
