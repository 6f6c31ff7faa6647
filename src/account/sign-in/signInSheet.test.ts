import { expect, it } from 'vitest'
import { closesPanel } from './AuthenticationPanel'
import { codeCellGeometry } from './codeCellGeometry'

it.each([
  { width: 300, scale: 3, cell: 125 / 3, rest: 0 },
  { width: 300, scale: 1, cell: 41, rest: 4 },
])(
  'shares $width points at $scale pixels each among six equal cells',
  ({ width, scale, cell, rest }) => {
    const cells = [0, 1, 2, 3, 4, 5].map((index) => codeCellGeometry(width, index, scale))
    for (const { left, right } of cells) expect(right - left).toBeCloseTo(cell)
    expect(width - cells[5]!.right).toBeCloseTo(rest)
    expect(cells[1]!.left - cells[0]!.right).toBeCloseTo(10)
  },
)

it.each([
  {
    pull: { distance: 301, velocity: 0, height: 600 },
    closes: true,
    why: 'past half of its height',
  },
  { pull: { distance: 300, velocity: 0, height: 600 }, closes: false, why: 'only half' },
  { pull: { distance: 40, velocity: 3, height: 600 }, closes: true, why: 'a flick carries it on' },
  { pull: { distance: 900, velocity: 9, height: 0 }, closes: false, why: 'not laid out yet' },
])('a pull closes the sheet: $closes, $why', ({ pull, closes }) => {
  expect(closesPanel(pull)).toBe(closes)
})
