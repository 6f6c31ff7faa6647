import { Easing } from 'react-native'
import { lerp } from '@/lib/interpolation'

// Lengths are in widths of the fox's box, from its top left corner. Angles of cards are degrees.

/** A card turns about its bottom right corner. */
export const CARD = { width: 0.22, height: 0.296, bottom: 0.719, tilt: 3 } as const
/** The right edges of the front, the middle and the back card. */
export const CARD_SLOTS = [0.575, 0.602, 0.623] as const
export const SHOULDER = { x: 0.505, y: 0.41 } as const

/** From the shoulder to the hand, as the picture has it. */
const DRAWN_ARM = { x: -0.142, y: 0.017 }
export const DRAWN_ARM_ANGLE = Math.atan2(DRAWN_ARM.y, DRAWN_ARM.x)
/** How far above its bottom edge a card is held. */
const GRIP_HEIGHT = 0.284

/** Moments of the cycle: the card goes behind the others, arrives there, and the hand is back. */
export const TUCK = { from: 0.66, to: 0.85, handBack: 0.95 } as const

/** `hold` is 1 with the hand on the card and 0 with it at rest. `ease` is of the span that follows. */
const HAND_KEYFRAMES = [
  { at: 0, right: 0.575, tilt: 3, grip: -0.18, hold: 1, ease: false },
  { at: 0.1, right: 0.575, tilt: 3, grip: -0.18, hold: 1, ease: true },
  { at: 0.31, right: 0.42, tilt: 15, grip: -0.18, hold: 1, ease: false },
  { at: 0.55, right: 0.42, tilt: 15, grip: -0.18, hold: 1, ease: true },
  { at: TUCK.from, right: 0.358, tilt: 3.5, grip: -0.077, hold: 1, ease: true },
  { at: TUCK.to, right: 0.623, tilt: 3, grip: -0.21, hold: 1, ease: true },
  { at: TUCK.handBack, right: 0.623, tilt: 3, grip: -0.21, hold: 0, ease: false },
  { at: 1, right: 0.623, tilt: 3, grip: -0.21, hold: 0, ease: false },
] as const

const STEPS = 100
const eased = Easing.bezier(0.32, 0, 0.28, 1)

/** `armAngle` is in radians. */
export type HandSample = { right: number; tilt: number; armAngle: number; armScale: number }

/** Worked out once, so that a frame only has to mix two of them. */
export const HAND_SAMPLES = Array.from({ length: STEPS + 1 }, (_, step) => sampleAt(step / STEPS))

export function handAt(moment: number, value: keyof HandSample): number {
  'worklet'
  const step = Math.min(STEPS - 1, Math.floor(moment * STEPS))
  const [from, to] = [HAND_SAMPLES[step]![value], HAND_SAMPLES[step + 1]![value]]
  return from + (to - from) * (moment * STEPS - step)
}

function sampleAt(moment: number): HandSample {
  const next = HAND_KEYFRAMES.findIndex(({ at }, index) => index > 0 && at >= moment)
  const [from, to] = [HAND_KEYFRAMES[next - 1]!, HAND_KEYFRAMES[next]!]
  const share = (moment - from.at) / (to.at - from.at)
  const mixed = (value: 'right' | 'tilt' | 'grip' | 'hold') =>
    lerp(from[value], to[value], from.ease ? eased(share) : share)

  const card = { right: mixed('right'), tilt: mixed('tilt') }
  const [rest, held] = [gripPoint(HAND_KEYFRAMES[0]), gripPoint({ ...card, grip: mixed('grip') })]
  const x = lerp(rest.x, held.x, mixed('hold')) - SHOULDER.x
  const y = lerp(rest.y, held.y, mixed('hold')) - SHOULDER.y
  return {
    ...card,
    // The arm points left, just where an angle between -π and π would jump.
    armAngle: (Math.atan2(y, x) + 2 * Math.PI) % (2 * Math.PI),
    armScale: Math.hypot(x, y) / Math.hypot(DRAWN_ARM.x, DRAWN_ARM.y),
  }
}

function gripPoint({ right, tilt, grip }: { right: number; tilt: number; grip: number }) {
  const radians = (tilt * Math.PI) / 180
  const [cos, sin] = [Math.cos(radians), Math.sin(radians)]
  return {
    x: right + grip * cos + GRIP_HEIGHT * sin,
    y: CARD.bottom + grip * sin - GRIP_HEIGHT * cos,
  }
}
