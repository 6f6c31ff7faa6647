/*
 * Checks with worked numbers whether a release hides a sheet 400 high, and how long it then takes
 * to settle in a parent of 400 by 800.
 */
import { expect, it } from 'vitest'
import { actionSheetSettleMs, releaseActionSheet } from './actionSheetRelease'

it.each([
  { offset: 100, x: 0, y: 1000, hides: false, why: 'it would only just reach the middle' },
  { offset: 100, x: 0, y: 1001, hides: true, why: 'it is flung past the middle' },
  { offset: 150, x: 700, y: 600, hides: false, why: 'the fling is more sideways than down' },
  { offset: 201, x: 0, y: 0, hides: true, why: 'it is let go below the middle' },
  { offset: 390, x: 0, y: -1, hides: false, why: 'it is on its way up' },
])('hides: $hides, when $why', ({ offset, x, y, hides }) => {
  expect(releaseActionSheet(offset, 400, x, y)).toBe(hides)
})

// Twice the speed would take about half the time, but a cap holds the row at 1000 to 600. At speed
// 0 the time grows with the distance instead, and a distance of 0 takes no time at any speed.
it.each([
  [300, 0, 352],
  [300, 1000, 600],
  [300, 2000, 448],
  [-300, -5000, 180],
  [0, 900, 0],
])('settles %i points at a speed of %i in %i ms', (distance, velocity, ms) => {
  expect(actionSheetSettleMs(distance, velocity, 400, 800)).toBe(ms)
})
