/** How far a finger had gone, in pixels towards the next page, and when. */
export type DragSample = { distance: number; time: number }

/** The speed of a fling is that of its last moments. */
const SPEED_SPAN_MS = 100

/** Keeps what the speed is worked out from. However seldom touches come, that is two of them. */
export function withSample(samples: readonly DragSample[], latest: DragSample): DragSample[] {
  'worklet'
  const recent = samples.filter(({ time }) => latest.time - time <= SPEED_SPAN_MS)
  return [...(recent.length > 0 ? recent : samples.slice(-1)), latest]
}

/** In pixels a millisecond, for a finger that leaves at that time. */
export function speedAt(time: number, samples: readonly DragSample[]): number {
  'worklet'
  const first = samples[0]!
  const last = samples[samples.length - 1]!
  const hasRested = time - last.time > SPEED_SPAN_MS
  return hasRested ? 0 : (last.distance - first.distance) / Math.max(1, last.time - first.time)
}
