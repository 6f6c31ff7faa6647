/*
 * Checks the stops of a fade around a corner: their number, both ends and the second stop.
 */
import { expect, it } from 'vitest'
import { SHADOW_FADE } from '@/ui/tokens/shadowFade'
import { roundedShadowStops } from './roundedShadowStops'

it.each([
  { what: 'a toast', radius: 14, half: 25, byte: 26, count: 13, peak: 23, second: [0.0641, 22] },
  { what: 'a pill', radius: 25, half: 12, byte: 38, count: 17, peak: 38, second: [0.3514, 38] },
  { what: 'a square corner', radius: 0, half: 25, byte: 26, count: 9, peak: 13, second: null },
])('bends the fade around $what', ({ radius, half, byte, count, peak, second }) => {
  // With a radius of 25 and a half extent of 12, the profile starts at 13 / 37, or 0.3514, after
  // an added stop at the centre. With a smaller radius its beginning is cut off: at radius 0, half
  // of it.
  const stops = roundedShadowStops(radius, half, SHADOW_FADE.positions, SHADOW_FADE.alphas, byte)
  expect(stops).toHaveLength(count)
  expect(stops[0]).toEqual({ offset: 0, opacity: peak / 255 })
  expect(stops.at(-1)).toEqual({ offset: 1, opacity: 0 })
  if (second) {
    expect(stops[1]?.offset).toBeCloseTo(second[0] ?? 0, 4)
    expect(stops[1]?.opacity).toBeCloseTo((second[1] ?? 0) / 255, 6)
  }
})
