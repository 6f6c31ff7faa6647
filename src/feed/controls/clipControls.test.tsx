// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Animated } from 'react-native'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import { AiExplainGlyph } from './AiExplainGlyph'
import type { AiExplainGlyphProps } from './AiExplainGlyph'
import { ClipCenterPause } from './ClipCenterPause'
import { ClipHeaderMoreButton } from './ClipHeaderMoreButton'
import { ClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { ClipSequenceToggleButton } from './ClipSequenceToggleButton'
import { ClipSideAction } from './ClipSideAction'
import { ClipTargetHeader } from './ClipTargetHeader'

// Every test starts with a fake clock, movement allowed and the app in front, whatever the test
// before it simulated.
beforeEach(() => {
  vi.useFakeTimers()
  simulateReducedMotion(false)
  simulateAppState('active')
})
// Components are unmounted first, while the spies they may call during cleanup are still in place;
// then the real Animated and Math functions come back.
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

/**
 * Advances the fake clock inside act, so that state updates from timers and promises are applied
 * before the next expectation. With no argument it only lets work that is already due run.
 */
const wait = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms))

describe('ClipSideAction', () => {
  // A pop belongs to a change of `active` on a mounted button. The third row renders true twice
  // and expects none, so being shown already turned on doesn't count as a change.
  it.each([
    { change: 'turning on', from: false, to: true, pops: true },
    { change: 'turning off', from: true, to: false, pops: true },
    { change: 'being shown turned on', from: true, to: true, pops: false },
    {
      change: 'turning on under reduced motion',
      from: false,
      to: true,
      reduced: true,
      pops: false,
    },
    { change: 'turning on with artwork of its own', from: false, to: true, art: true, pops: false },
  ])('pops: $pops, on $change', async ({ from, to, reduced = false, art = false, pops }) => {
    simulateReducedMotion(reduced)
    const spring = vi.spyOn(Animated, 'spring')
    const started = vi.fn()
    spring.mockImplementation(() => ({ start: started, stop() {}, reset() {} }) as never)
    // Without art this passes false as iconContent, which has to count as having no artwork.
    const action = (active: boolean) => (
      <ClipSideAction icon="clip.save" label="Save" active={active} iconContent={art && <b />} />
    )
    const { rerender } = render(action(from))
    rerender(action(to))
    await wait(500)
    expect(started).toHaveBeenCalledTimes(pops ? 1 : 0)
  })

  // Busy is combined with active here to show that it takes the icon's place even on a button that
  // is turned on.
  it('shows that it is busy instead of its icon, and says so', () => {
    render(<ClipSideAction icon="clip.save" label="Save" busy active />)
    const button = screen.getByRole('button', { name: 'Save' })
    expect(button.querySelector('svg')).toBeNull()
    expect(button.getAttribute('aria-busy')).toBe('true')
  })
})

describe('AiExplainGlyph', () => {
  /** Every gesture starts with turning the spark back. */
  const gestures = (): (() => number) => {
    // The spy still calls the real function, so gestures run as usual and are merely counted. It
    // has to be set before the render, or an early gesture would be missed.
    const loops = vi.spyOn(Animated, 'parallel')
    return () => loops.mock.calls.length
  }
  const glyph = (props: AiExplainGlyphProps) => <AiExplainGlyph {...props} />

  // Nonce 5 is there at mount and is only the starting point; 6 is a change and perks. 7 arrives
  // in the background and is dropped, not saved up, so the count stays at 1 on return.
  it('perks once for a new nonce, and never for one that came while it had to be still', async () => {
    const count = gestures()
    const { rerender } = render(glyph({ perkNonce: 5 }))
    await wait()
    rerender(glyph({ perkNonce: 6 }))
    expect(count()).toBe(1)
    await act(async () => simulateAppState('background'))
    rerender(glyph({ perkNonce: 7 }))
    await act(async () => simulateAppState('active'))
    expect(count()).toBe(1)
  })

  it('blinks first after a good second, and starts over when the learner comes back', async () => {
    // A random value of 0 removes the jitter and leaves the minimum wait. The blink then falls
    // exactly at 1100 ms: none after 1099, one after 1 more.
    vi.spyOn(Math, 'random').mockReturnValue(0)
    const count = gestures()
    render(glyph({ active: true }))
    await wait()
    await wait(1099)
    expect(count()).toBe(0)
    await wait(1)
    expect(count()).toBe(1)
    await act(async () => simulateAppState('background'))
    // Twenty seconds in the background add no gesture. The return starts a fresh wait of 1100 ms
    // instead of resuming the old one.
    await wait(20_000)
    expect(count()).toBe(1)
    await act(async () => simulateAppState('active'))
    await wait(1100)
    expect(count()).toBe(2)
  })

  it('is still until the system allows movement', async () => {
    // An unknown setting is treated like reduced motion, so nothing moves before the answer is in.
    simulateReducedMotion('unknown')
    const count = gestures()
    render(glyph({ active: true }))
    await wait(30_000)
    expect(count()).toBe(0)
  })
})

describe('ClipSequenceToggleButton', () => {
  const toggle = (bubbleNonce: number, bubbleMessage = 'Clip loop only') => (
    <ClipSequenceToggleButton active {...{ bubbleNonce, bubbleMessage }} onPress={() => {}} />
  )

  it('confirms a switch until its bubble has faded, the latest one only', async () => {
    // Holds the end callback of the latest fade, so the test decides when that fade is over.
    let finish = (_: { finished: boolean }) => {}
    const fades = {
      start: (onEnd: typeof finish) => (finish = onEnd),
      // A stopped animation reports finished: false, as Animated does. If the second switch stops
      // the first fade, that report must not take away the new bubble.
      stop: () => finish({ finished: false }),
    }
    vi.spyOn(Animated, 'sequence').mockReturnValue(fades as never)
    const bubble = () => screen.queryByTestId('clip-sequence-toggle-bubble')?.textContent
    const { rerender } = render(toggle(3))
    // The nonce present at mount announces nothing; only the later changes to 4 and 5 show a
    // bubble.
    await wait(100)
    expect(bubble()).toBeUndefined()
    rerender(toggle(4))
    await wait(100)
    expect(bubble()).toBe('Clip loop only')
    rerender(toggle(5, 'Clear audio contrast on'))
    await wait(100)
    expect(bubble()).toBe('Clear audio contrast on')
    act(() => finish({ finished: true }))
    expect(bubble()).toBeUndefined()
  })
})

describe('ClipCenterPause', () => {
  // A hold must not also count as a tap when the finger lifts, so 900 ms gives "hold" alone.
  // Without a hold handler the long press gives nothing at all and doesn't fall back to a toggle.
  it.each([
    { gesture: 'a tap', ms: 50, heard: ['toggle'] },
    { gesture: 'a tap while disabled', ms: 50, enabled: false, heard: [] },
    { gesture: 'a hold', ms: 900, heard: ['hold'] },
    { gesture: 'a hold that means nothing', ms: 900, holds: false, heard: [] },
  ])('takes $gesture for $heard', async ({ ms, enabled = true, holds = true, heard }) => {
    const calls: string[] = []
    render(
      <ClipCenterPause
        playing
        enabled={enabled}
        onToggle={() => calls.push('toggle')}
        onLongPress={holds ? () => calls.push('hold') : undefined}
      />,
    )
    const surface = screen.getByTestId('clip-video-press')
    // The whole mouse sequence is sent, because the time between down and up is what tells a tap
    // from a hold.
    fireEvent.mouseDown(surface)
    await wait(ms)
    fireEvent.mouseUp(surface)
    fireEvent.click(surface)
    expect(calls).toEqual(heard)
    expect(screen.queryByTestId('clip-play-artwork')).toBeNull()
  })
})

describe('ClipTargetHeader', () => {
  // The second row pads the dictionary form with spaces; once trimmed it equals the target, so the
  // name holds the word once.
  it.each([
    ['食べた', '食べる', '食べた，食べる'],
    ['食べる', ' 食べる ', '食べる'],
  ])('reads %s with the dictionary form %s as "%s"', (target, baseForm, name) => {
    render(<ClipTargetHeader target={target} baseForm={baseForm} onPress={() => {}} />)
    expect(screen.getByRole('button', { name })).toBeTruthy()
  })
})

// The same button is rendered without and then with the light backdrop, so the context alone makes
// the difference.
it('has a more button only beside a clip on a light page', () => {
  const { rerender } = render(<ClipHeaderMoreButton />)
  expect(screen.queryByRole('button')).toBeNull()
  rerender(
    <ClipLightBackdrop value>
      <ClipHeaderMoreButton />
    </ClipLightBackdrop>,
  )
  expect(screen.queryByRole('button')).not.toBeNull()
})
