/*
 * Pins the exact paths for a plot of 130 by 72, where the insets leave x from 5 to 125 and y from
 * 8 for the highest value to 66 for the lowest.
 */
import { expect, it } from 'vitest'
import { sparklinePaths } from './sparklinePaths'

// A single value sits at the right end at half height, 8 + 58 / 2 = 37, while equal zeros lie on
// the bottom line.
it.each([
  { values: [], line: undefined },
  { values: [4], line: 'M 125.0 37.0' },
  { values: [0, 0], line: 'M 5.0 66.0 C 25.0 66.0 105.0 66.0 125.0 66.0' },
  {
    values: [10, 12, 11],
    line: 'M 5.0 66.0 C 15.0 56.3 45.0 12.8 65.0 8.0 C 85.0 3.2 115.0 32.2 125.0 37.0',
  },
])('draws $values', ({ values, line }) => {
  expect(sparklinePaths(values, 130, 72)?.line).toBe(line)
})

it('closes the area along the bottom of the plot', () => {
  expect(sparklinePaths([1, 2], 130, 72)?.area).toMatch(/125.0 8.0 L 125.0 66.0 L 5.0 66.0 Z$/)
})
