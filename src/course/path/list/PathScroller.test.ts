/*
 * Drives a PathScroller against a fake list that writes down the scrolls asked of it, with fake
 * timers in place of waiting. The tests start from showList, where two units of three nodes are
 * attached and the current node is b1, but no heights are known yet.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { sampleNode } from '../samplePath.fixture'
import { pathTrackGeometry } from '../track/pathTrackGeometry'
import { PathScroller, type PathScrollInputs } from './PathScroller'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const sections = ['a', 'b'].map((unit) => ({
  nodes: [0, 1, 2].map((row) => sampleNode(`${unit}${row}`)),
}))
const tracks = pathTrackGeometry(sections, { width: 360, dashed: false })
const WHOLE = { list: 300, content: 2000 }

function showList() {
  const onArrived = vi.fn()
  const units = sections.map(({ nodes }, index) => ({ nodes, track: tracks[index]! }))
  let inputs: PathScrollInputs = {
    stage: 'one',
    units,
    focusNodeId: 'b1',
    sequence: null,
    live: true,
    reducedMotion: false,
    onArrived,
  }
  const scroller = new PathScroller(inputs)
  const scrolls: (string | number)[] = []
  scroller.attach({
    // The item index counts the unit's heading, so b1, the second node of the second unit, reads
    // '1.2'.
    scrollToRow: ({ sectionIndex, itemIndex, animated }) =>
      scrolls.push(`${sectionIndex}.${itemIndex}${animated ? ' gliding' : ''}`),
    jumpTo: (offset) => scrolls.push(offset),
  })
  // Inputs go in through follow first, because showSequence and showCurrentNode read the stored
  // ones.
  const change = (next: Partial<PathScrollInputs>) => {
    scroller.follow((inputs = { ...inputs, ...next }))
    if (inputs.sequence) scroller.showSequence(inputs.sequence)
    else scroller.showCurrentNode()
  }
  change({})
  return { scroller, scrolls, change, onArrived }
}

it('goes to the current node once it has a size, and again until it is long enough', () => {
  const { scroller, scrolls } = showList()
  expect(scrolls).toEqual([])
  // At 450 the content is too short for b1, so the target stays pending; 2000 is enough and clears
  // it, and 2100 finds nothing left to do.
  scroller.measured({ list: 300, content: 450 })
  scroller.measured(WHOLE)
  scroller.measured({ content: 2100 })
  expect(scrolls).toEqual(['1.2', '1.2'])
})

it('still goes to the current node when a drag begins before it has a size', () => {
  const { scroller, scrolls } = showList()
  scroller.beginDrag()
  scroller.measured(WHOLE)
  expect(scrolls).toEqual(['1.2'])
})

it('leaves a learner who has dragged alone, until the stage changes', () => {
  const { scroller, scrolls, change } = showList()
  scroller.measured(WHOLE)
  change({})
  change({ focusNodeId: 'b2' })
  scroller.beginDrag()
  change({ focusNodeId: 'a0' })
  expect(scrolls).toEqual(['1.2', '1.3'])
  change({ stage: 'two' })
  expect(scrolls.at(-1)).toBe('0.1')
})

it.each([
  { drags: false, after: [800, '1.2'] },
  { drags: true, after: [800] },
])(
  'tries again near a row that was never measured, with a drag between: $drags',
  ({ drags, after }) => {
    const { scroller, scrolls } = showList()
    scroller.measured(WHOLE)
    // Jumps to 8 × 100 = 800 and makes b1 the target again. The retry is due after 100 ms, unless
    // a drag clears both.
    scroller.approach({ index: 8, averageItemLength: 100 })
    if (drags) scroller.beginDrag()
    vi.advanceTimersByTime(100)
    expect(scrolls.slice(1)).toEqual(after)
  },
)

it('has arrived only when it rests with the next node in view', () => {
  const { scroller, scrolls, change, onArrived } = showList()
  scroller.measured(WHOLE)
  change({
    focusNodeId: 'b2',
    sequence: { completed: 'b1', next: 'b2', unlocksNext: true, phase: 'move' },
  })
  expect(scrolls.at(-1)).toBe('1.3 gliding')
  // The quiet time runs out here without an arrival, because b2 isn't in view yet.
  vi.advanceTimersByTime(1000)
  scroller.setViewable(['b2'])
  vi.advanceTimersByTime(99)
  // Starts the quiet time again: the 99 ms before it no longer count, so the arrival comes 100 ms
  // after this.
  scroller.scrollActivity()
  vi.advanceTimersByTime(99)
  expect(onArrived).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(onArrived).toHaveBeenCalledOnce()
})
