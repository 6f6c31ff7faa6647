// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { feeds } from '@/learning/session/feedObservation'
import { setAnalyticsConsent } from '@/lib/reporting/productAnalytics'
import { simulateAppState, simulateMemoryWarning } from '@/platform/app-state/index.node'
import { mountedPagers } from '@/platform/feed-pager/index.node'
import { simulateReducedMotion } from '@/platform/reduced-motion/index.node'
import { useHorizontalBrowse } from './HorizontalBrowse'
import { LearningPager } from './LearningPager'
import type { LearningPagerProps } from './LearningPager'
import { useFeedObservation } from './useFeedObservation'

// Without a project there is nothing to consent to.
vi.hoisted(() => vi.stubEnv('EXPO_PUBLIC_ANALYTICS_KEY', 'test'))

// Each test starts in the foreground with motion allowed. The clock is fake because the confetti
// waits for an animation frame.
beforeEach(() => {
  vi.useFakeTimers()
  simulateAppState('active')
  simulateReducedMotion(false)
})
// Unmounts the tree, so that a test doesn't find pages left by the one before.
afterEach(cleanup)

/**
 * A copy of the id in FeedPages, which isn't exported; the two must change together.
 */
const FOOTER = '__pelto_feed_footer__'
/**
 * 20 ms is longer than one frame of the fake clock, 16 ms, so an effect that waits for a frame has
 * run by then.
 */
const wait = (ms = 20) => act(() => vi.advanceTimersByTimeAsync(ms))
/**
 * `group('a', 3)` has the pages a.0, a.1 and a.2 and starts at a.0.
 */
const group = (id: string, pages = 1) => {
  const ids = Array.from({ length: pages }, (_, index) => `${id}.${index}`)
  return { id, ids, selectedId: ids[0]! }
}
/**
 * The vertical pager is the one that is given no axis.
 */
const vertical = () => mountedPagers().find(({ axis }) => !axis)!
/**
 * Found by its first page; undefined when the group is drawn without a pager of its own.
 */
const horizontal = (id: string) =>
  mountedPagers().find(({ axis, pageIds }) => axis && pageIds[0] === `${id}.0`)

/**
 * A press asks for index 99 first, which no group here has, and then for the next page. The first
 * request must be dropped without a call.
 */
function Page({ id }: { id: string }) {
  const { index, total, selectIndex } = useHorizontalBrowse()
  return (
    <button
      onClick={() => [99, index + 1].map((at) => selectIndex?.(at))}
    >{`${id} of ${total}`}</button>
  )
}

const pager = (props: Partial<LearningPagerProps>) => (
  <LearningPager
    groups={[group('a', 3), group('b')]}
    selectedId="a.0"
    enabled
    onSelect={() => {}}
    onSelectGroup={() => {}}
    onMotionChange={() => {}}
    onEndReached={() => {}}
    renderPage={(id) => <Page id={id} />}
    {...props}
  />
)

it('lets only the selected group be swiped sideways and ask for more', () => {
  const { rerender } = render(pager({}))
  expect(horizontal('a')?.enabled).toBe(true)
  // A group of one page has no pager until `onHorizontalEndReached` is given.
  expect(horizontal('b')).toBeUndefined()

  const onHorizontalEndReached = vi.fn()
  rerender(pager({ onHorizontalEndReached, selectedId: 'b.0' }))
  // Both are off for different reasons: `a` isn't selected, and `b` has only one page.
  expect([horizontal('a')?.enabled, horizontal('b')?.enabled]).toEqual([false, false])
  horizontal('a')?.onEndReached()
  horizontal('b')?.onEndReached()
  // The call from `a` is dropped, the one from `b` goes through although its pager is off.
  expect(onHorizontalEndReached).toHaveBeenCalledOnce()
})

it('lets a page select its sibling, by the latest callback', () => {
  const onSelect = vi.fn()
  // The second render changes only the callback, which the mounted page must pick up through the
  // provider's ref.
  render(pager({})).rerender(pager({ onSelect }))
  fireEvent.click(screen.getByText('a.1 of 3'))
  expect(onSelect.mock.calls).toEqual([['a.2']])
})

it('has a footer that is no page, unless the feed is finite', () => {
  const onRetryMore = vi.fn()
  const { rerender } = render(pager({ moreStatus: 'error', moreError: 'No more', onRetryMore }))
  // The footer is mounted after the groups but can't be selected as one of them.
  expect(vertical()).toMatchObject({ pageIds: ['a', 'b'], renderedPageIds: ['a', 'b', FOOTER] })
  fireEvent.click(screen.getByRole('alert').parentElement!.parentElement!.querySelector('button')!)
  expect(onRetryMore).toHaveBeenCalled()
  rerender(pager({ finite: true, moreStatus: 'error' }))
  expect(vertical()).toMatchObject({ renderedPageIds: ['a', 'b'], animateSelection: true })
  expect(screen.queryByRole('alert')).toBeNull()
})

it('shows nothing but the skeleton and its failure while it opens', () => {
  render(pager({ opening: true, openingError: 'Broken', feedback: <b>Notice</b> }))
  // Without `onRetryOpen` the notice has no action, so the message is all the text there is.
  expect(screen.getByTestId('feed-opening').textContent).toBe('Broken')
  expect(mountedPagers()).toEqual([])
})

describe('the goal', () => {
  const confetti = () => screen.queryByTestId('progress-goal-reward')
  const goal = (kind: 'goal' | 'advance') => {
    // The mock has already recorded the running call, so only the first one finds a length of 1
    // and returns true. Later calls answer that the cue is old.
    const onConsumeCue = vi.fn(() => onConsumeCue.mock.calls.length === 1)
    return { progress: {}, cue: { id: 1, kind }, onConsumeCue }
  }

  it('is celebrated when the learner is back from the background', async () => {
    simulateAppState('background')
    const goalProgress = goal('goal')
    render(pager({ goalProgress }))
    await wait()
    // The cue must still be unused here, or nothing would be left to celebrate on return.
    expect(goalProgress.onConsumeCue).not.toHaveBeenCalled()
    act(() => simulateAppState('active'))
    act(() => vi.advanceTimersToNextFrame())
    expect(confetti()).not.toBeNull()
  })

  it.each([
    { why: 'only an advance', kind: 'advance', reduced: false },
    { why: 'reduced motion', kind: 'goal', reduced: true },
    { why: 'a system that gives no answer', kind: 'goal', reduced: 'unknown' },
  ] as const)('is consumed without confetti for $why', async ({ kind, reduced }) => {
    simulateReducedMotion(reduced)
    const goalProgress = goal(kind)
    render(pager({ goalProgress }))
    // Lets pending promises settle without moving the clock, so the frame is still to come in the
    // next step.
    await wait(0)
    act(() => vi.advanceTimersToNextFrame())
    // The cue is used up exactly once although nothing is shown, so it can't come up later.
    expect([goalProgress.onConsumeCue.mock.calls, confetti()]).toEqual([[[1]], null])
  })

  it('waits while the empty page is shown', async () => {
    const goalProgress = goal('goal')
    // Group, page and empty page share one id, as the empty page requires.
    const groups = [{ id: 'none', ids: ['none'], selectedId: 'none' }]
    const emptyPage = { id: 'none', message: 'All done' }
    render(
      pager({ groups, selectedId: 'none', emptyPage, goalProgress, onHorizontalEndReached() {} }),
    )
    await wait()
    expect(screen.getByTestId('feed-empty').textContent).toBe('All done')
    // One pager only: the empty group gets no horizontal one, even with `onHorizontalEndReached`.
    expect(mountedPagers()).toMatchObject([{ emptyPageIds: ['none'] }])
    expect(goalProgress.onConsumeCue).not.toHaveBeenCalled()
  })
})

it('observes a visit only with consent, and only in the foreground', () => {
  const reports = vi.spyOn(feeds.guest, 'visitVisible')
  const Observer = () => (useFeedObservation('guest', true), null)
  render(<Observer />)
  expect(reports).not.toHaveBeenCalled()
  act(() => setAnalyticsConsent(true))
  act(() => simulateAppState('background'))
  act(() => simulateAppState('active'))
  act(() => setAnalyticsConsent(false))
  // In order: consent given, app sent to the background, app back, consent withdrawn.
  expect(reports.mock.calls.flat()).toEqual([true, false, true, false])
})

// The last one: a memory warning is never forgotten.
it('keeps two neighbours on each side, and one once memory is short', () => {
  const groups = [...'abcdefghij'].map((id) => group(id, 7))
  const { rerender } = render(pager({ groups, selectedId: 'c.0' }))
  // `c` has index 2, so a reach of 2 mounts indexes 0 to 4.
  expect(vertical()).toMatchObject({ selectedId: 'c', renderedPageIds: [...'abcde', FOOTER] })
  const kept = screen.getByText('d.0 of 7')
  rerender(pager({ groups, selectedId: 'e.0' }))
  act(() => void simulateMemoryWarning())
  // `e` has index 4, and a reach of 1 leaves 3 to 5. Sideways, e.0 is the first page and has a
  // neighbour on one side only.
  expect(vertical().renderedPageIds).toEqual([...'def', FOOTER])
  expect(horizontal('e')?.renderedPageIds).toEqual(['e.0', 'e.1'])
  // The very same element: group `d` is in both windows, and its key keeps it mounted.
  expect(screen.getByText('d.0 of 7')).toBe(kept)

  rerender(pager({ groups, selectedId: 'gone' }))
  // An unknown page selects nothing, and the window falls back to the start.
  expect(vertical()).toMatchObject({ selectedId: '', renderedPageIds: [...'ab', FOOTER] })
})
