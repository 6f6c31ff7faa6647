/*
 * Checks on which side of the track a picture lands, how large it gets and which row hosts it, and
 * that it is left out where room is short.
 */
import { expect, it } from 'vitest'
import { placeChapterArt } from './placeChapterArt'

const greetings = { id: 'mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6' }
const rowsAt = (xs: number[], height = 100) =>
  xs.map((nodeX, index) => ({ nodeX, top: 1000 + index * height, height }))

// Nodes keep 55 clear and the edge 8, so nodes at 180 of 360 leave 117 on both sides, and a tie
// goes left. The short unit caps the width at (94 − 14) / 0.8 = 100.
it.each([
  {
    why: 'more room on the right',
    rows: rowsAt([120, 140, 110]),
    placed: { side: 'right', width: 148, left: 199.5, rowIndex: 1, top: -9 },
  },
  {
    why: 'as much room on both sides',
    rows: rowsAt([180, 180]),
    placed: { side: 'left', width: 117, left: 8, rowIndex: 1, top: -47 },
  },
  { why: 'a short unit', rows: rowsAt([110], 94), placed: { width: 100, height: 80 } },
])('fits a picture beside the track with $why', ({ rows, placed }) => {
  expect(placeChapterArt(greetings, rows, 360)).toMatchObject(placed)
})

it('leaves it out where the track swings to both sides', () => {
  expect(placeChapterArt(greetings, rowsAt([120, 240]), 360)).toBeUndefined()
})
