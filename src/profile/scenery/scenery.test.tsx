// @vitest-environment jsdom
import { act, cleanup, render, renderHook, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { ProfileHeaderArt } from './ProfileHeaderArt'
import { profileSceneryAt } from './profileSceneryAt'
import { useProfileScenery } from './useProfileScenery'

afterEach(() => {
  cleanup()
  // The first test fakes the timers, and the next one must not inherit them.
  vi.useRealTimers()
})

it('follows the clock while it is seen, and catches up at once on return', () => {
  // 05:30 is minute 330, where daylight starts to rise; 21 minutes later it is 21 / 42 = 0.5.
  vi.useFakeTimers({ now: new Date('2026-09-09T05:30:00') })
  const { result, rerender } = renderHook(useProfileScenery, { initialProps: true })
  const daylightAfter = (minutes: number) => {
    // The fake clock moves the date along with the timers, and `act` applies the state updates
    // before the result is read.
    act(() => void vi.advanceTimersByTime(minutes * 60_000))
    return result.current.scene.daylight
  }
  expect(daylightAfter(21)).toBe(0.5)
  rerender(false)
  expect(daylightAfter(60)).toBe(0.5)
  rerender(true)
  // No time passes here: the refresh on becoming visible finds 06:51, when daylight is full.
  expect(daylightAfter(0)).toBe(1)
})

it.each([
  { time: '00:00', sparkles: [0.838, 0.622] },
  { time: '12:00', sparkles: [] },
])(
  'rests at $time in a picture that has ripples, and stars only by night',
  ({ time, sparkles }) => {
    // Not visible, so the clocks of the ripples and sparkles stand at their rest of 0.35.
    const scenery = { scene: profileSceneryAt(new Date(`2026-09-09T${time}`)), visible: false }
    render(<ProfileHeaderArt scenery={scenery} dark={false} height={170} skyOverscan={0} />)
    const opacities = (id: string) =>
      screen.queryAllByTestId(id).map(({ style }) => Number(Number(style.opacity).toFixed(4)))
    // The ripples have one rest value in common, so their different lengths and delays don't show.
    expect(opacities('scene-ripple')).toEqual([0.7338, 0.7338, 0.7338, 0.7338])
    expect(opacities('scene-sparkle')).toEqual(sparkles)
  },
)
