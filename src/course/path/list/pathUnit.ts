/** The header that shows the current unit, and the headings between units. */
export const PATH_UNIT = {
  minHeight: 84,
  /** The height of a heading on the solid track. */
  markerHeight: 66,
  /** While this much scrolls by, one unit's header gives way to the next one's. */
  handoffDistance: 48,
  ruleWidth: 1,
  radius: 24,
  inset: 16,
  gap: 6,
  bottom: 16,
  feedbackIntervalMs: 120,
  /** How far past the half-way point the list must scroll before the haptic feedback plays. */
  feedbackSlop: 4,
} as const

/** A unit's heading as it was measured: `y` is its middle in the list's content. */
export type PathUnitMarker = { index: number; y: number }

/** The same list when the heading hasn't moved. */
export function withMarker(markers: readonly PathUnitMarker[], marker: PathUnitMarker) {
  if (markers.some(({ index, y }) => index === marker.index && y === marker.y)) return markers
  const others = markers.filter(({ index }) => index !== marker.index)
  return [...others, marker].sort((a, b) => a.index - b.index)
}

/** The unit at the list's upper edge: a fraction while a heading passes it. */
export function pathUnitPosition(markers: readonly PathUnitMarker[], scrollY: number): number {
  'worklet'
  const top = Math.max(0, scrollY)
  const half = PATH_UNIT.handoffDistance / 2
  let current = 0
  for (const { index, y } of markers) {
    if (index === 0) continue
    if (top < y + half) {
      const isPassing = index === current + 1 && top > y - half
      if (isPassing) return current + (top - y + half) / PATH_UNIT.handoffDistance
      return top >= y ? index : current
    }
    current = index
  }
  return current
}

/** Follows the position a little late, so that a trembling finger doesn't tick to and fro. */
export function pathUnitFeedbackIndex(position: number, previous: number): number {
  'worklet'
  const slop = PATH_UNIT.feedbackSlop / PATH_UNIT.handoffDistance
  return Math.abs(position - previous) < 0.5 + slop ? previous : Math.round(position)
}
