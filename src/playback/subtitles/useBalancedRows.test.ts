/*
 * Checks the arithmetic of balanced rows on bare widths, without laying out a view.
 */
import { expect, it } from 'vitest'
import { balancedWidth } from './useBalancedRows'

const always = () => true

// In the second case 200 takes two rows. Each word counts half a point more for rounding, so two
// of 61 need 123, and at 122 a third row would begin.
it.each([
  { why: 'all fits in one row', widths: [50, 50], room: 200 },
  { why: 'the last word would stand alone', widths: [61, 61, 61, 20], room: 123 },
  {
    why: 'a particle stays with its word',
    widths: [62, 60, 22, 60],
    phrases: [0, 1, 3],
    room: 146,
  },
  { why: 'a phrase is longer than a row', widths: [90, 90, 90], phrases: [0], room: 181 },
])('gives its rows $room of 200 points when $why', ({ widths, phrases, room }) => {
  const startsPhrase = phrases ? (index: number) => phrases.includes(index) : always
  expect(balancedWidth(widths, 200, startsPhrase)).toBe(room)
})
