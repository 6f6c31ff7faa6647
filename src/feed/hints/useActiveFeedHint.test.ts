// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { keyValue } from '@/platform/key-value'
import { markFeedHintLearned, nextPendingFeedHint, useFeedHintJourney } from './feedHintJourney'
import { useActiveFeedHint } from './useActiveFeedHint'

// hintAfter brings the real timers back itself, but not if something throws halfway; without this,
// a later test would inherit the fake ones.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const FULL_STEP = { hasSiblings: true, hasTranscript: true, hasVisibleSubtitles: true }
const NONE = {
  'vertical-swipe': false,
  'horizontal-swipe': false,
  'subtitle-tap': false,
  'ai-explain': false,
}

// Each case takes something away from FULL_STEP. Without siblings the horizontal swipe is passed
// over, without visible subtitles the tap as well, and without a transcript nothing is left.
it.each([
  { step: {}, hint: 'horizontal-swipe' },
  { step: { hasSiblings: false }, hint: 'subtitle-tap' },
  { step: { hasSiblings: false, hasVisibleSubtitles: false }, hint: 'ai-explain' },
  { step: { hasSiblings: false, hasTranscript: false }, hint: null },
])('after the swipe up comes $hint on a step with $step', ({ step, hint }) => {
  // The swipe up comes first whatever the step lacks.
  expect(nextPendingFeedHint(NONE, { ...FULL_STEP, ...step })).toBe('vertical-swipe')
  const learned = { ...NONE, 'vertical-swipe': true }
  expect(nextPendingFeedHint(learned, { ...FULL_STEP, ...step })).toBe(hint)
})

it('leads through the hints, each after its own delay', async () => {
  // Stored before the journey is first read, so the horizontal swipe counts as learned and the run
  // below goes from the swipe up straight to the subtitle tap.
  await keyValue.setItem('pelto:horizontal-swipe-hint-learned', '1')
  const journey = renderHook(useFeedHintJourney)
  const learns = (hint: keyof typeof NONE) =>
    waitFor(() => expect(journey.result.current.learned[hint]).toBe(true), { timeout: 60_000 })
  // No hint is due before all flags are read, so a delay can't be measured earlier.
  await waitFor(() => expect(journey.result.current.loaded).toBe(true), { timeout: 60_000 })

  const step = { ...FULL_STEP, active: false, blocked: false, scopeKey: 'one' }
  const { result, rerender } = renderHook(useActiveFeedHint, { initialProps: step })
  // Goes from inactive to active under fake time, so each call starts a new timer, and reads the
  // hint after the given time. Real time returns at the end because the saves awaited between the
  // calls need it.
  const hintAfter = (ms: number, change: Partial<typeof step> = {}) => {
    vi.useFakeTimers()
    rerender(step)
    rerender({ ...step, active: true, ...change })
    act(() => void vi.advanceTimersByTime(ms))
    const { activeHint } = result.current
    rerender(step)
    vi.useRealTimers()
    return activeHint
  }
  // Going inactive clears the timer, so two waits of 2499 ms don't add up; it takes 2500 ms in one
  // go.
  expect([hintAfter(2499), hintAfter(2499), hintAfter(2500)]).toEqual([
    null,
    null,
    'vertical-swipe',
  ])
  // Blocking hides a hint that has waited but doesn't forget it, so it is back after 0 ms.
  expect([hintAfter(9000, { blocked: true }), hintAfter(0)]).toEqual([null, 'vertical-swipe'])

  await markFeedHintLearned('vertical-swipe')
  await learns('vertical-swipe')
  // Another hint is due now, so a new delay begins.
  expect([hintAfter(0), hintAfter(1500)]).toEqual([null, 'subtitle-tap'])

  act(() => result.current.dismissHint('subtitle-tap'))
  await learns('subtitle-tap')
  // The dismissal silences scope one however long it waits, while scope two shows the next hint
  // after its own delay.
  expect([hintAfter(9000), hintAfter(1500, { scopeKey: 'two' })]).toEqual([null, 'ai-explain'])
})
