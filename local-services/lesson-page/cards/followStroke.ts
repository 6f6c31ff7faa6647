export type Point = readonly [x: number, y: number]

/** How far a finger may stray, in the units of a drawing that is 109 wide. */
const REACH = 13
/** Ink moves on to points this near only, so that it can't jump where a stroke crosses itself. */
const POINTS_AHEAD = 8
/** All beneath the finger is inked, or ink would stay behind in a tight loop that it cuts short. */
const FINGERTIP = 6
const SAMPLE_STEP = 2

/** The point of a stroke that its ink has reached, after the finger has moved in a straight line. */
export function followStroke(
  points: readonly Point[],
  reached: number,
  [from, to]: readonly [Point, Point],
): number {
  const samples = Math.max(1, Math.ceil(distance(from, to) / SAMPLE_STEP))
  let at = reached
  for (let sample = 1; sample <= samples; sample += 1) {
    const share = sample / samples
    const finger: Point = [from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share]
    const distances = points.slice(at, at + POINTS_AHEAD).map((point) => distance(point, finger))
    const least = Math.min(...distances)
    if (least <= REACH) at += distances.findLastIndex((each) => each <= Math.max(least, FINGERTIP))
  }
  return at
}

/** Whether a finger that lands here takes the stroke up where its ink ends. */
export const takesUp = (point: Point, finger: Point): boolean => distance(point, finger) <= REACH

/** Nobody lifts the finger exactly at the end. */
export const isNearEnd = (points: readonly Point[], reached: number): boolean =>
  reached > 0 && reached >= Math.min(points.length - 3, (points.length - 1) * 0.85)

const distance = (a: Point, b: Point) => Math.hypot(a[0] - b[0], a[1] - b[1])
