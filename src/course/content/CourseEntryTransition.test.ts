/*
 * Runs CourseEntryTransition on a fake clock that starts at 0, and compares the phases, product
 * events and measured outcomes that it produces. The clock makes the times in the expected phases
 * exact.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { setDurationSink } from '@/lib/telemetry/monitoring'
import { addProductObserver } from '@/lib/reporting/productEvents'
import { CourseEntryTransition } from './CourseEntryTransition'

beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

function observed() {
  const transition = new CourseEntryTransition()
  const seen = { phases: [] as string[], events: [] as string[], outcomes: [] as unknown[] }
  transition.subscribe(() => seen.phases.push(`${Date.now()} ${transition.getPhase()}`))
  onTestFinished(addProductObserver(({ name }) => seen.events.push(name)))
  setDurationSink((_name, _milliseconds, { outcome }) => seen.outcomes.push(outcome))
  return { transition, ...seen }
}

// Ready at 800, the loader shown at 500 stays its minimum of 1500 until 2000, then fades for 250.
// At 2500 the minimum is over, so it leaves at once. A failure skips both the minimum and the
// fade.
it.each([
  { at: 300, ready: true, phases: ['300 null'] },
  { at: 800, ready: true, phases: ['500 visible', '2000 leaving', '2250 null'] },
  { at: 2500, ready: true, phases: ['500 visible', '2500 leaving', '2750 null'] },
  { at: 800, ready: false, phases: ['500 visible', '800 null'] },
])(
  'shows $phases when the opening ends at $at ms, ready: $ready',
  ({ at, ready, phases: expected }) => {
    const { transition, phases } = observed()
    transition.start('lesson')
    vi.advanceTimersByTime(at)
    transition.finish('lesson', ready)
    vi.runAllTimers()
    expect(phases).toEqual(['0 grace', ...expected])
  },
)

// The second start cancels the first measurement. The late failure of the first attempt is then
// ignored, and so is interactive before the page is ready.
it('measures until the ready page is uncovered, for the newest attempt only', () => {
  const { transition, events, outcomes } = observed()
  transition.start('lesson', 'first')
  transition.start('lesson', 'second')
  transition.finish('lesson', false, 'first')
  transition.interactive('lesson', 'second')
  expect(outcomes).toEqual(['cancelled'])

  transition.finish('lesson', true, 'second')
  transition.interactive('lesson', 'second')
  // The measurement ended with the call above, so this one reports nothing.
  transition.interactive('lesson', 'second')
  expect(outcomes).toEqual(['cancelled', 'ready'])
  expect(events).toEqual(['lesson_open_requested', 'lesson_open_requested', 'lesson_ready'])
})
