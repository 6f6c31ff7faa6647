import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { Paging } from './Paging'
import type { PagingProps } from './Paging'
import { createWheelGestures } from './browser/wheelGestures'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const PAGE = 800

/** A pager on page "b" of four, whose owner answers every selection unless it is told not to. */
function openPager(options: Partial<PagingProps> & { answers?: boolean } = {}) {
  const events: string[] = []
  let position = 0
  let slide: { to: number; onArrive: () => void } | undefined
  const paging = new Paging({
    length: () => PAGE,
    footerShare: () => 0.1,
    position: () => position,
    jump: (to) => void ([position, slide] = [to, undefined]),
    slide: (to, onArrive) => void (slide = { to, onArrive }),
  })
  const pageIds = options.pageIds ?? ['a', 'b', 'c', 'd']
  let props: PagingProps = {
    pageIds,
    renderedPageIds: pageIds,
    selectedId: 'b',
    enabled: true,
    animateSelection: false,
    boundaryStatus: 'idle',
    onPageSelected: ({ id }) => void events.push(`select ${id}`),
    onForwardSwipeAttempt: ({ id }) => void events.push(`attempt ${id}`),
    onMotion: ({ moving }) => void events.push(moving ? 'move' : 'rest'),
    onEndReached: () => void events.push('end'),
    ...options,
  }
  const update = (change: Partial<PagingProps>) => paging.update((props = { ...props, ...change }))
  update({})
  const arrive = () => {
    const { to, onArrive } = slide ?? { to: position }
    ;[position, slide] = [to, undefined]
    onArrive?.()
    const selected = events.findLast((event) => event.startsWith('select'))?.slice(7)
    if (selected && options.answers !== false) update({ selectedId: selected })
  }
  const drag = (distance: number, speed = 0) => {
    paging.beginDrag(distance > 0 ? 1 : -1)
    paging.drag(distance)
    paging.endDrag(speed)
    arrive()
  }
  return { paging, events, update, arrive, drag, position: () => position }
}

describe('a drag', () => {
  it.each([
    { why: 'goes far enough', distance: 200, speed: 0, selects: 'c' },
    { why: 'goes back far enough', distance: -200, speed: 0, selects: 'a' },
    { why: 'is a short fling', distance: 30, speed: 0.5, selects: 'c' },
    { why: 'goes beyond the next page', distance: 2000, speed: 2, selects: 'c' },
    { why: 'is short and slow', distance: 150, speed: 0.1 },
    { why: 'is thrown back', distance: 500, speed: -0.5 },
  ])('selects $selects when it $why', ({ distance, speed, selects }) => {
    const { drag, events } = openPager()
    drag(distance, speed)
    expect(events).toEqual(selects ? ['move', `select ${selects}`, 'rest'] : ['move', 'rest'])
  })

  it('is followed exactly, and only a little where no page follows', () => {
    const { paging, position } = openPager({ selectedId: 'a' })
    paging.beginDrag(1)
    paging.drag(200)
    expect(position()).toBe(0.25)
    paging.drag(-800)
    expect(position()).toBeLessThan(0)
    expect(position()).toBeGreaterThan(-0.16)
  })

  it('stays where it is while pages come before it', () => {
    const { paging, update, position, arrive, events } = openPager()
    paging.beginDrag(1)
    paging.drag(400)
    const pageIds = ['new', 'a', 'b', 'c', 'd']
    update({ pageIds, renderedPageIds: pageIds })
    expect(position()).toBe(2.5)
    paging.endDrag(0)
    arrive()
    expect(events).toContain('select c')
  })

  it('only reports an attempt when the way forward is barred', () => {
    const { drag, events, position } = openPager({ forwardSwipeEnabled: false })
    drag(400)
    expect([events, position()]).toEqual([['move', 'attempt b', 'rest'], 1])
  })

  it('is taken back when the pager is switched off under it', () => {
    const { paging, update, arrive, events, position } = openPager()
    paging.beginDrag(1)
    paging.drag(600)
    update({ enabled: false })
    paging.endDrag(1)
    arrive()
    expect([events, position()]).toEqual([['move', 'rest'], 1])
  })
})

it('returns from the footer of a page that its owner never selected', () => {
  const { paging, arrive, position } = openPager({
    selectedId: 'c',
    boundaryStatus: 'error',
    answers: false,
  })
  paging.step(1)
  paging.step(1)
  arrive()
  expect(position()).toBeGreaterThan(3)
  vi.advanceTimersByTime(5000)
  arrive()
  expect(position()).toBe(2)
})

it('loses no step in the middle of a slide, however late the first one is answered', () => {
  const { paging, update, arrive, events, position } = openPager()
  paging.step(1)
  paging.step(1)
  update({ selectedId: 'c' })
  arrive()
  expect(position()).toBe(3)
  expect(events).toEqual(['move', 'select c', 'select d', 'end', 'rest'])
})

it('goes back, without a report, when its owner keeps the selection', () => {
  const { drag, arrive, events, position } = openPager({ answers: false })
  drag(400)
  expect(position()).toBe(2)
  vi.runOnlyPendingTimers()
  arrive()
  expect(position()).toBe(1)
  expect(events.filter((event) => event.startsWith('select'))).toEqual(['select c'])
})

it.each([
  { animateSelection: false, events: [] },
  { animateSelection: true, events: ['move', 'rest'] },
])("follows its owner's selection and reports none: %j", ({ animateSelection, events }) => {
  const pager = openPager({ animateSelection })
  pager.update({ selectedId: 'd' })
  pager.arrive()
  expect([pager.events, pager.position()]).toEqual([events, 3])
})

it.each([
  { boundaryStatus: 'error', rests: 3.1 },
  { boundaryStatus: 'loading', rests: 3.1 },
  { boundaryStatus: 'empty', rests: 3 },
] as const)(
  'shows the footer, and keeps it in view while it waits and for an error: %j',
  ({ boundaryStatus, rests }) => {
    const { drag, arrive, events, position } = openPager({ selectedId: 'd', boundaryStatus })
    drag(400)
    expect([events, position()]).toEqual([['move', 'end', 'rest'], 3.1])
    vi.runOnlyPendingTimers()
    arrive()
    expect(position()).toBe(rests)
  },
)

it('shows the footer in place of a last page that has gone, and then what comes next', () => {
  const { update, arrive, events, position } = openPager({ selectedId: 'd' })
  const lists = (pageIds: string[]) => ({ pageIds, renderedPageIds: pageIds })
  update({ ...lists(['a', 'b', 'c']), selectedId: 'c', boundaryStatus: 'loading' })
  update({ boundaryStatus: 'error' })
  expect(position()).toBe(2.1)
  update(lists(['a', 'b', 'c', 'e']))
  arrive()
  expect([events, position()]).toEqual([['move', 'select e', 'end', 'rest'], 3])
})

it('shows no footer when all of its pages are replaced', () => {
  const { update, position } = openPager({ selectedId: 'd' })
  update({ pageIds: ['e'], renderedPageIds: ['e'], selectedId: 'e', boundaryStatus: 'loading' })
  expect(position()).toBe(0)
})

it('asks for more when its only page is pulled, although it is switched off', () => {
  const { drag, events } = openPager({ pageIds: ['b'], enabled: false })
  drag(400)
  expect(events).toEqual(['end'])
})

describe('the wheel', () => {
  const fling = (peak: number) => [
    ...[0.05, 0.2, 0.6, 1].map((share) => peak * share),
    ...Array.from({ length: 70 }, (_, index) => Math.round(peak * 0.94 ** index)),
  ]
  it.each([
    { why: 'a fling with its long tail', sizes: fling(160), gapMs: 16, steps: [1] },
    {
      why: 'a fling into the tail of another',
      sizes: [...fling(160), ...fling(160)],
      gapMs: 16,
      steps: [1, 1],
    },
    { why: 'a fling back', sizes: [...fling(90), ...fling(-90)], gapMs: 16, steps: [1, -1] },
    { why: 'a brush of the pad', sizes: [2, 4, 3], gapMs: 16, steps: [] },
    { why: 'single notches', sizes: [100, 100, -100], gapMs: 300, steps: [1, 1, -1] },
    { why: 'a wheel that keeps turning', sizes: Array(7).fill(100), gapMs: 100, steps: [1, 1, 1] },
  ])('steps $steps for $why', ({ sizes, gapMs, steps }) => {
    const stepOf = createWheelGestures()
    const made = sizes.flatMap((y, index) => stepOf({ x: 1, y, time: index * gapMs }) ?? [])
    expect(made).toEqual(steps.map((direction) => ({ axis: 'y', direction })))
  })
})
