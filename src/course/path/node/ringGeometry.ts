import { COURSE_PATH_LAYOUT } from '../coursePathLayout'

const { viewBox, stroke, tipGap } = COURSE_PATH_LAYOUT.node.ring

/** In units of the ring's view box. */
export const RING = {
  centre: viewBox / 2,
  /** Measured to the middle of the stroke. */
  radius: (viewBox - stroke) / 2,
  headRadius: stroke / 2 + tipGap,
}

const { centre, radius } = RING
const TURN = 2 * Math.PI
/** What a round cap adds to an arc. */
const CAP = Math.asin(stroke / 2 / radius)
const GAP = tipGap / radius
/** The centre of the head's cap lies this far behind the head. */
const TIP = stroke / 2 / radius

/** Clockwise from the top. */
function pointAt(angle: number) {
  'worklet'
  return { x: centre + radius * Math.sin(angle), y: centre - radius * Math.cos(angle) }
}

/** The arc is shortened by its caps, so that its paint ends exactly at the progress. */
export function ringGeometry(progress: number) {
  'worklet'
  const end = progress * TURN
  const closes = end + GAP >= TURN
  // Once the head comes near, the tail gives way.
  const startAngle = (closes ? end - TURN + GAP : 0) + CAP
  const endAngle = Math.max(startAngle, end - CAP)
  const from = pointAt(startAngle)
  const to = pointAt(endAngle)
  const largeArc = endAngle - startAngle > Math.PI ? 1 : 0
  return {
    arc: `M ${from.x} ${from.y} A ${radius} ${radius} 0 ${largeArc} 1 ${to.x} ${to.y}`,
    showsArc: endAngle > startAngle,
    showsTrack: !closes,
    head: pointAt(end - TIP),
    showsHead: progress > 0,
  }
}
