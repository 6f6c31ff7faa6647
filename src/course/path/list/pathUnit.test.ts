/*
 * Checks where one unit hands over to another, with a heading whose middle lies at 500.
 */
import { expect, it } from 'vitest'
import { pathUnitFeedbackIndex, pathUnitPosition } from './pathUnit'

// The hand-off of 48 runs from 476 to 524. Without a neighbour it happens at 500 in one step.
it.each([
  { index: 1, offsets: [-30, 476, 500, 524, 900], positions: [0, 0, 0.5, 1, 1] },
  { index: 3, offsets: [490, 500, 900], positions: [0, 3, 3] },
])('hands over at the heading of unit $index, gradually only from its neighbour', (row) => {
  const markers = [{ index: row.index, y: 500 }]
  expect(row.offsets.map((offset) => pathUnitPosition(markers, offset))).toEqual(row.positions)
})

// Offset 503 gives 27 / 48 = 0.5625, short of 0.5 + 4 / 48 = 0.583; 505 gives 0.604 and crosses.
it.each([
  { offset: 503, before: 0, after: 0 },
  { offset: 505, before: 0, after: 1 },
  { offset: 497, before: 1, after: 1 },
  { offset: 495, before: 1, after: 0 },
])(
  'is felt a little past the heading: $before to $after at $offset',
  ({ offset, before, after }) => {
    expect(pathUnitFeedbackIndex(pathUnitPosition([{ index: 1, y: 500 }], offset), before)).toBe(
      after,
    )
  },
)
