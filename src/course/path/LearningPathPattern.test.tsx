// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { HeroUINativeProvider } from 'heroui-native/provider'
import type { ReactElement, ReactNode } from 'react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { LearningPathPattern } from './LearningPathPattern'
import type { LearningPathPatternProps } from './LearningPathPatternProps'
import { sampleLevel, sampleNode, samplePatternProps, sampleUnit } from './samplePath.fixture'

/**
 * vi.mock is lifted above the imports, and vi.hoisted lifts this array with it so that the
 * replacement can refer to it.
 */
const drawn = vi.hoisted(() => [] as string[])
// The row is replaced by one that notes its node's id on each render and passes its child through,
// which lets the tests count redraws.
vi.mock('./track/PathTrackRow', () => ({
  PathTrackRow({ children }: { children: ReactElement<{ node: { id: string } }> }) {
    drawn.push(children.props.node.id)
    return children
  },
}))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  // Emptied in place, because the mocked row writes to this same array.
  drawn.length = 0
})

const wrapper = ({ children }: { children: ReactNode }) => (
  <SafeAreaProvider
    initialMetrics={{
      frame: { x: 0, y: 0, width: 400, height: 800 },
      insets: { top: 0, left: 0, right: 0, bottom: 0 },
    }}
  >
    <HeroUINativeProvider config={{ toast: 'disabled', devInfo: { stylingPrinciples: false } }}>
      {children}
    </HeroUINativeProvider>
  </SafeAreaProvider>
)
/**
 * Timers run inside act, and the async form also lets promises settle between them.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

const LIST_HEIGHT = 600
const CONTENT_HEIGHT = 20_000
/**
 * Ids read as unit.row, so with ten rows to a unit '15.0' is the 151st node.
 */
const unit = (index: number) =>
  sampleUnit(
    `${index}`,
    Array.from({ length: 10 }, (_, row) => sampleNode(`${index}.${row}`)),
  )
const levels = [
  sampleLevel(
    'mivelo-basic:beginner',
    Array.from({ length: 20 }, (_, index) => unit(index)),
  ),
]

/** This document lays nothing out, so the test tells the list its size and offset. */
async function showPath(props: LearningPathPatternProps) {
  const view = render(<LearningPathPattern {...props} />, { wrapper })
  const list = screen.getByTestId('learning-path-list')
  const layOut = (element: Element, height: number) =>
    Reflect.get(
      element,
      '__reactLayoutHandler',
    )({ nativeEvent: { layout: { x: 0, y: 0, width: 400, height } } })
  // scroll is a stub, so calls the list makes to it move nothing; the tests move the offset
  // through scrollTo.
  Object.defineProperties(list, {
    offsetHeight: { value: LIST_HEIGHT },
    scrollHeight: { value: CONTENT_HEIGHT },
    scroll: { value: vi.fn() },
  })
  act(() => {
    layOut(list.firstElementChild!, CONTENT_HEIGHT)
    layOut(list, LIST_HEIGHT)
  })
  await wait(1000)
  const scrollTo = async (scrollTop: number) => {
    fireEvent.scroll(list, { target: { scrollTop } })
    await wait(60)
  }
  return {
    list,
    scrollTo,
    // next is laid over the first props, not over those of an earlier change.
    change: (next: object) => view.rerender(<LearningPathPattern {...props} {...next} />),
  }
}

it('draws no row again while 200 nodes scroll by, but the current one as it leaves', async () => {
  const { list, scrollTo } = await showPath(samplePatternProps({ levels }))
  // Mounting may draw a row more than once, so those draws are reduced to one each; splice also
  // empties the log before the scrolling.
  const before = [...new Set(drawn.splice(0))]
  fireEvent.wheel(list)
  // Steps of 500 are shorter than the list's 600, so no stretch is jumped over.
  for (let offset = 500; offset < CONTENT_HEIGHT; offset += 500) await scrollTo(offset)
  const all = [...before, ...drawn]
  expect(new Set(all).size).toBe(200)
  // Each id appears once except '0.0', the current node, which is drawn a second time.
  expect(all.filter((row, index) => all.indexOf(row) !== index)).toEqual(['0.0'])
})

it('has the learner’s lesson at once, however many stand before it and whatever they measure', async () => {
  const units = Array.from({ length: 20 }, (_, index) => unit(index))
  // The first 150 of 200 nodes are done, '0.0' to '14.9', so the learner stands at '15.0'. The
  // first render has to draw it, with no sizes given and no timers run.
  const done = units.flatMap(({ nodes }) => nodes.map(({ id }) => id)).slice(0, 150)
  render(
    <LearningPathPattern
      {...samplePatternProps({ levels: [sampleLevel('mivelo-basic:basic', units)], done })}
    />,
    { wrapper },
  )
  expect(drawn).toContain('15.0')
})

it('draws only the rows that a selection changes', async () => {
  const { change } = await showPath(samplePatternProps({ levels }))
  drawn.length = 0
  change({ selectedNodeId: '0.2' })
  // '0.0' is drawn again because it loses its start cue to the selection.
  expect(drawn).toEqual(['0.0', '0.2'])
  expect(screen.queryByTestId('path-start-cue')).toBeNull()
})

it.each([
  { why: 'is open', unpublished: [], drags: false, announced: 1 },
  { why: 'isn’t published', unpublished: ['0.1'], drags: false, announced: 0 },
  { why: 'is dragged away from', unpublished: [], drags: true, announced: 0 },
])(
  'announces the next lesson $announced times when it $why',
  async ({ unpublished, drags, announced }) => {
    const onNextNodeActivated = vi.fn()
    const { list, scrollTo, change } = await showPath({
      ...samplePatternProps({ levels }),
      onNextNodeActivated,
    })
    change(samplePatternProps({ levels, done: ['0.0'], unpublished }))
    // Completion is shown with a delay, so the badge must still be missing right after the change.
    expect(screen.queryByTestId('path-node-done-badge-0.0')).toBeNull()
    if (drags) {
      fireEvent.wheel(list)
      await scrollTo(10)
    }
    // The 1300 ms are split so that React can commit between steps, and a timer started by one
    // commit can run in the next step.
    for (const step of [300, 300, 100, 600]) await wait(step)
    expect(screen.getByTestId('path-node-done-badge-0.0')).toBeDefined()
    expect(screen.getByTestId('path-start-cue')).toBeDefined()
    expect(onNextNodeActivated).toHaveBeenCalledTimes(announced)
  },
)

it.each([
  { done: [], asks: true },
  { done: ['second'], asks: false },
])('asks at the end of a stage before a far one: $asks', async ({ done, asks }) => {
  const three = ['first', 'second', 'third'].map((id) =>
    sampleLevel(id, [sampleUnit(`${id} unit`, [sampleNode(id)])]),
  )
  const onSelection = vi.fn()
  await showPath({ ...samplePatternProps({ levels: three, done, picked: 'second' }), onSelection })
  fireEvent.click(screen.getByTestId('path-next-stage-action'))
  expect(onSelection).toHaveBeenCalledTimes(asks ? 0 : 1)
  if (asks) fireEvent.click(screen.getByTestId('course-stage-confirm'))
  // Both cases end in the same single call; they differ in whether a confirmation came before it.
  expect(onSelection.mock.calls).toEqual([['course', 'third']])
})
