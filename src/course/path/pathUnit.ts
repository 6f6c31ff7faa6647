/** The header that shows the current unit, and the headings between units. */
export const PATH_UNIT = {
  minHeight: 84,
  /** Of a heading on the solid track. */
  markerHeight: 66,
  /** While this much scrolls by, one unit's header gives way to the next one's. */
  handoffDistance: 48,
  ruleWidth: 1,
  radius: 24,
  inset: 16,
  gap: 6,
  bottom: 16,
  feedbackIntervalMs: 120,
  /** So far beyond the half-way point before the learner feels the change. */
  feedbackSlop: 4,
} as const
