/*
 * Checks `followStroke` and `isNearEnd` against real kana strokes: a sparse, shifted finger has to
 * finish them, and a shortcut, a reversal or half a stroke must not.
 */
import { expect, it } from 'vitest'
import { kanaStrokeImage, kanaStrokeReaders } from '@/course/syllabary/kanaStrokeImage'
import { followStroke, isNearEnd, type Point } from './followStroke'

function follows(points: readonly Point[], finger: readonly Point[]): boolean {
  // `slice(1)` moves the index back by one, so `finger[index]` is the point before `to`.
  const reached = finger
    .slice(1)
    .reduce((at, to, index) => followStroke(points, at, [finger[index]!, to]), 0)
  return isNearEnd(points, reached)
}

it('takes every stroke of every kana from a quick finger that is a little off', () => {
  for (const [kana, read] of kanaStrokeReaders) {
    for (const { points } of read().metrics) {
      // The last point is kept as well: of 8 points, 0, 3, 6 and 7 remain.
      const quick = points.filter((_, at) => at % 3 === 0 || at === points.length - 1)
      expect(
        follows(
          points,
          quick.map(([x, y]) => [x + 3, y - 2]),
        ),
        kana,
      ).toBe(true)
    }
  }
})

const loop = kanaStrokeImage('の')!.metrics[0]!.points

it.each([
  { why: 'goes straight from its start to its end', finger: [loop[0]!, loop.at(-1)!] },
  { why: 'goes the wrong way round', finger: [...loop].reverse() },
  { why: 'stops half-way', finger: loop.slice(0, loop.length / 2) },
])('leaves a stroke unwritten when the finger $why', ({ finger }) => {
  expect(follows(loop, finger)).toBe(false)
})
