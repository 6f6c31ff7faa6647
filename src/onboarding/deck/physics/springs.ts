/*
 * Moves deck cards by damped springs. The named springs take their numbers from the layout, and
 * integrateSpring applies one of them to a body in place: first each speed, then the place that
 * depends on it.
 */
import { clamp01 } from '@/lib/interpolation'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from '../blueprintLayout'
import type { DeckCardBody } from './deckWorld'
import type { CardPose } from './slotPoses'

export type Spring = { stiffness: number; damping: number }

/**
 * 'springDragStiffness' gives 'Drag'. Keys of another shape give never and drop out.
 */
type Named<Key> = Key extends `spring${infer Name}Stiffness` ? Name : never

const named = (name: Named<keyof typeof LAYOUT>): Spring => ({
  stiffness: LAYOUT[`spring${name}Stiffness`],
  damping: LAYOUT[`spring${name}Damping`],
})

/**
 * With 420 and 28, hold lies below critical damping (2·√420 ≈ 41), so it overshoots a little.
 */
export const SPRINGS = {
  deal: named('Deal'),
  fan: named('Fan'),
  drag: named('Drag'),
  dragTurn: { stiffness: LAYOUT.springDragStiffness / 2, damping: LAYOUT.springDragDamping * 0.65 },
  hold: { stiffness: 420, damping: 28 },
  snap: named('Snap'),
  swing: named('Swing'),
  tuck: named('Tuck'),
  stack: named('Stack'),
  claimGather: named('ClaimGather'),
  claimLift: named('ClaimLift'),
  claimSettle: named('ClaimSettle'),
}

const CHANNELS = [
  ['x', 'vx'],
  ['y', 'vy'],
  ['rotZ', 'vRotZ'],
  ['rotY', 'vRotY'],
  ['scale', 'vScale'],
  ['opacity', 'vOpacity'],
] as const

/** One step towards the target, for the channels that it names. */
export function integrateSpring(
  body: DeckCardBody,
  target: Partial<CardPose>,
  { stiffness, damping }: Spring,
  seconds: number,
): void {
  for (const [place, speed] of CHANNELS) {
    const goal = target[place]
    // A channel without a goal keeps both its place and its speed.
    if (goal === undefined) continue
    // The place moves with the new speed. With the old one, a stiff spring would gain energy.
    body[speed] += (-stiffness * (body[place] - goal) - damping * body[speed]) * seconds
    body[place] += body[speed] * seconds
  }
  // A spring may overshoot full opacity.
  body.opacity = clamp01(body.opacity)
}
