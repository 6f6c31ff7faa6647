/*
 * Checks where rows of pages begin and which pages the topology expects next. Most cases use a
 * grid of nine pages, in which indices 0 to 2 are the first word, 3 to 5 the second and 6 to 8 the
 * third. A step of one within a word is thus a sideways move, and a change of word a vertical one.
 */
import { expect, it } from 'vitest'
import { groupLearningClips } from './groupLearningClips'
import { LearningClipTopology } from './LearningClipTopology'

const page = (stepId: string, targetId: string, clipId = stepId) => ({
  step: { stepId, target: { targetId }, clip: { clipId } },
})
/** Three words with three clips each. */
const GRID = ['a', 'b', 'c'].flatMap((word) =>
  ['', ':2', ':3'].map((clip) => page(`rev_${word}${clip}`, word)),
)
/**
 * Each index is a separate update, because the direction and each row's remembered page come from
 * the difference between successive selections.
 */
function walk(...indices: number[]) {
  const topology = new LearningClipTopology()
  for (const index of indices) topology.update(GRID, index)
  return topology
}

it.each([
  {
    why: 'the word changes',
    pages: [page('1', 'a'), page('2', 'a'), page('3', 'b')],
    rows: [[0, 1], [2]],
  },
  {
    why: 'the word comes a second time',
    pages: [page('rev_1', 'a'), page('rev_2', 'a')],
    rows: [[0], [1]],
  },
  {
    why: 'a clip repeats',
    pages: [page('rev_1', 'a', 'x'), page('rev_1:x', 'a', 'x')],
    rows: [[0], [1]],
  },
])('begins a new row when $why', ({ pages, rows }) => {
  expect(groupLearningClips(pages).map(({ indices }) => indices)).toEqual(rows)
})

// In the first case the last move, from 1 to 4, is downwards. So the row below comes first with
// page 6, then 5 to the right, then the row above with its remembered page 1, not 0, and last 3.
it.each([
  { moved: 'down', path: [4, 1, 4], adjacent: [6, 5, 1, 3] },
  { moved: 'up', path: [4, 7, 4], adjacent: [0, 5, 7, 3] },
  { moved: 'right', path: [3, 4], adjacent: [5, 6, 3, 0] },
  { moved: 'left', path: [5, 4], adjacent: [3, 6, 5, 0] },
])(
  'expects a learner who moved $moved to go on so, and remembers each row',
  ({ path, adjacent }) => {
    expect(walk(...path).adjacent()).toEqual(adjacent)
  },
)

it('looks past pages that are refused', () => {
  expect(walk(0).nearby(3)).toEqual([3, 1, 6])
  // Refused pages are still walked through: 6 is reached by way of 3, and 7 by way of 6.
  expect(walk(0).nearby(2, (index) => index >= 6)).toEqual([6, 7])
  expect([walk(0).nearby(0), walk().nearby(5)]).toEqual([[], []])
})

it("keeps the groups that didn't change, and a row's page when its first one goes", () => {
  const topology = walk(0, 2, 3)
  const { groups } = topology
  topology.update(structuredClone(GRID), 3)
  expect(topology.groups).toBe(groups)
  topology.update(GRID, 4)
  expect(topology.groups.map((group, at) => group === groups[at])).toEqual([true, false, true])
  // Without the first page, index 3 is the page that was at 4, so the selection stays while the
  // first row loses its head.
  topology.update(GRID.slice(1), 3)
  expect(topology.groups[0]).toMatchObject({ id: 'rev_a:2', selectedId: 'rev_a:3' })
})
