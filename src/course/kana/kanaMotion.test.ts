/*
 * Checks the geometry of the pen and of the tab bar as plain functions, without rendering
 * anything.
 */
import { expect, it } from 'vitest'
import { strokeFrame } from './strokeFrame'
import { tabIndicator } from './tabIndicator'

// The stroke has segments of 10 and 2 units. At 11 the pen is halfway along the second, so y is 1;
// dividing by the step of 10 would give 0.2.
it.each([
  { travelled: -5, drawn: 0, pen: { x: 0, y: 0 }, isGrowing: false },
  { travelled: 5, drawn: 5, pen: { x: 5, y: 0 }, isGrowing: true },
  { travelled: 11, drawn: 11, pen: { x: 10, y: 1 }, isGrowing: true },
  { travelled: 12, drawn: 12, pen: { x: 10, y: 2 }, isGrowing: false },
])(
  'keeps the pen at the tip after $travelled units, also on a short last segment',
  ({ travelled, ...frame }) => {
    expect(
      strokeFrame(
        {
          length: 12,
          step: 10,
          points: [
            [0, 0],
            [10, 0],
            [10, 2],
          ],
        },
        travelled,
      ),
    ).toEqual(frame)
  },
)

it('rests the bar under a label, and stretches it between two', () => {
  // Each tab is 100 wide, with centres at 50, 150 and 250. The last label is raised from 10 to 24,
  // hence left 238. Halfway between the first two, the edges are at about 59.29 and 140.71.
  const tabs = { count: 3, pageWidth: 300, labelWidths: { 0: 40, 1: 40, 2: 10 } }
  expect(tabIndicator(-0.3, tabs)).toEqual({ left: 30, width: 40 })
  expect(tabIndicator(2, tabs)).toEqual({ left: 238, width: 24 })
  expect(tabIndicator(0.5, tabs).width).toBeCloseTo(81.42)
})
