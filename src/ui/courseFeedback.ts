/** The feedback sheet of courses and recall, and the buttons in it. */
export const COURSE_FEEDBACK = {
  transitionMs: 300,
  easing: [0.4, 0, 0.2, 1],
  side: 16,
  top: 24,
  bottom: 16,
  gap: 16,
  headingGap: 8,
  /** Includes the button's lip. */
  buttonHeight: 52,
  buttonRadius: 16,
  buttonLip: 4,
  buttonTextSize: 17,
  dragStiffness: 1500,
  /** Critical for a mass of 1: the sheet settles without swinging. */
  dragDamping: 2 * Math.sqrt(1500),
  /** Points per second from which a drag counts as a fling. */
  dragFling: 800,
} as const

export const COURSE_CARD_MOTION = { tokenMs: 200 } as const

export const COURSE_REPORT = { iconSize: 24, rowInset: 10 } as const

/** Where the sheet stands during a drag. 0 is raised. */
export function courseFeedbackDragOffset(
  origin: number,
  translationY: number,
  height: number,
): number {
  'worklet'
  return Math.min(Math.max(0, origin + translationY), Math.max(0, height))
}

/** Where a released sheet settles: raised, or lowered with `visibleHeight` still to be seen. */
export function courseFeedbackDragTarget(
  offset: number,
  height: number,
  velocity: number,
  visibleHeight: number,
): number {
  'worklet'
  const whole = Math.max(0, height)
  const travel = whole - Math.min(Math.max(0, visibleHeight), whole)
  if (travel === 0) return 0
  if (velocity >= COURSE_FEEDBACK.dragFling) return travel
  if (velocity <= -COURSE_FEEDBACK.dragFling) return 0
  return offset >= travel / 2 ? travel : 0
}
