import { clamp01, easeOutCubic, lerp, smoothstep } from '@/lib/interpolation'
import { COMPLETION_MASCOT_STAGE as STAGE } from './mascotStageLayout'
import type { MascotMood, SparkKind, SparkTone } from './mascotStageLayout'

/** Lengths in points from the middle of the stage, y downwards; angles in degrees, clockwise. */
export type CompletionMascotFrame = Body & {
  translateX: number
  shadowScaleX: number
  shadowOpacity: number
  ringScale: number
  ringOpacity: number
  sparks: MascotSpark[]
  twinkles: MascotTwinkle[]
}

export type MascotTwinkle = {
  id: string
  x: number
  y: number
  scale: number
  opacity: number
  rotateDeg: number
  size: number
  tone: SparkTone
}
export type MascotSpark = MascotTwinkle & { kind: SparkKind }

type Body = {
  opacity: number
  translateY: number
  scaleX: number
  scaleY: number
  rotateDeg: number
  auraScale: number
  auraOpacity: number
}

const { PI, sin, cos, exp, max, min } = Math
/** A sine whose argument counts turns: 1 is a whole period. */
const swing = (turns: number) => sin(2 * PI * turns)
/** Up and back down while the share runs from 0 to 1. */
const arch = (share: number) => sin(PI * share)

/**
 * The fox at one moment. `elapsed` counts seconds since its entrance, `sinceTap` since it was last
 * touched, negative if it wasn't. A still frame is for learners who asked for less motion.
 */
export function sampleCompletionMascotFrame(
  mood: MascotMood,
  size: number,
  elapsed: number,
  sinceTap: number,
  still = false,
): CompletionMascotFrame {
  const festive = mood === 'celebrate' || mood === 'milestone'
  if (still) return stillFrame(festive, size)

  const body = festive
    ? festiveBody(mood, elapsed)
    : mood === 'calm'
      ? calmBody(elapsed)
      : curiousBody(elapsed)
  if (sinceTap >= 0 && sinceTap < STAGE.tapDurationSec) {
    const share = sinceTap / STAGE.tapDurationSec
    if (festive) hopWhenTapped(body, share)
    else nodWhenTapped(body, share)
  }

  const tapped = sinceTap >= 0
  const replaying = tapped && sinceTap < STAGE.ringDurationSec + 0.15
  const effectTime = replaying ? sinceTap : elapsed
  return {
    ...body,
    translateX: 0,
    ...groundShadow(body, hopHeight(mood)),
    ...(festive ? ring(effectTime, tapped) : NO_RING),
    sparks: festive ? flyingSparks(mood, size, effectTime, tapped) : [],
    twinkles: festive ? twinkles(size, elapsed) : [],
  }
}

const hopHeight = (mood: MascotMood) =>
  mood === 'milestone' ? STAGE.milestoneHopPx : STAGE.celebrateHopPx

/** Crouches, hops, lands with a wobble, then breathes and sways. */
function festiveBody(mood: MascotMood, t: number): Body {
  const hop = hopHeight(mood)
  const tilt = mood === 'milestone' ? 3.2 : 2.5
  const aura = STAGE.auraRestingOpacity
  if (t < 0.14) {
    const crouch = smoothstep(t / 0.14)
    const pop = lerp(0.84, 1, easeOutCubic(t / 0.11))
    return {
      opacity: clamp01(t / 0.09),
      translateY: lerp(5, 2.5, crouch),
      scaleX: pop * lerp(1, 1.095, crouch),
      scaleY: pop * lerp(1, 0.905, crouch),
      rotateDeg: lerp(-0.5, -1.9, crouch),
      auraScale: lerp(0.74, 0.94, crouch),
      auraOpacity: lerp(0, 0.85 * aura, crouch),
    }
  }
  if (t < 0.36) {
    const share = (t - 0.14) / 0.22
    const rise = easeOutCubic(share)
    const stretch = arch(share)
    return {
      opacity: 1,
      translateY: lerp(2.5, -hop, rise),
      scaleX: 1 - 0.072 * stretch,
      scaleY: 1 + 0.082 * stretch,
      rotateDeg: lerp(-1.9, tilt, rise),
      auraScale: lerp(0.94, 1.09, rise),
      auraOpacity: lerp(0.85 * aura, aura, rise),
    }
  }
  if (t < 0.54) {
    const share = (t - 0.36) / 0.18
    const fall = share * share
    const landing = smoothstep((share - 0.65) / 0.35)
    return {
      opacity: 1,
      translateY: lerp(-hop, 2.4, fall),
      scaleX: lerp(0.97, 1.09, landing),
      scaleY: lerp(1.03, 0.915, landing),
      rotateDeg: lerp(tilt, -1.4, fall),
      auraScale: lerp(1.09, 0.97, fall),
      auraOpacity: aura,
    }
  }
  const landed = t - 0.54
  const wobble = exp(-6.8 * landed) * cos(15.5 * landed)
  const rebound = -3.2 * arch(min(1, landed / 0.26)) * exp(-3.4 * landed)
  const idle = smoothstep((t - 0.82) / 0.45)
  const breath = idle * swing((t - 0.82) / 3.1)
  return {
    opacity: 1,
    translateY: 2.4 * wobble + rebound,
    scaleX: 1 + 0.09 * wobble - 0.009 * breath,
    scaleY: 1 - 0.085 * wobble + 0.015 * breath,
    rotateDeg: -1.4 * wobble + 0.85 * idle * swing((t - 0.82) / 4.6),
    auraScale: 1 - 0.03 * wobble + 0.025 * breath,
    auraOpacity: aura,
  }
}

function calmBody(t: number): Body {
  const aura = STAGE.auraCalmOpacity
  if (t < 0.42) {
    const share = t / 0.42
    const settled = easeOutCubic(share)
    const scale = lerp(0.92, 1, easeOutBack(share))
    return {
      opacity: clamp01(share / 0.55),
      translateY: lerp(STAGE.calmEntranceY, 0, settled),
      scaleX: scale,
      scaleY: scale,
      rotateDeg: lerp(-1.5, 0, settled),
      auraScale: lerp(0.84, 1, settled),
      auraOpacity: lerp(0, aura, settled),
    }
  }
  const resting = t - 0.42
  const idle = smoothstep(resting / 0.45)
  const breath = idle * swing(resting / 3.6)
  return {
    opacity: 1,
    translateY: 0,
    scaleX: 1 - 0.008 * breath,
    scaleY: 1 + 0.013 * breath,
    rotateDeg: 1.1 * idle * swing(resting / 5.2),
    auraScale: 1 + 0.022 * breath,
    auraOpacity: aura,
  }
}

function curiousBody(t: number): Body {
  const aura = STAGE.auraCalmOpacity
  if (t < 0.46) {
    const share = t / 0.46
    const arrived = easeOutCubic(share)
    const stretch = arch(share)
    return {
      opacity: clamp01(share / 0.5),
      translateY: lerp(STAGE.curiousEntranceY, 0, arrived),
      scaleX: lerp(0.93, 1, arrived) + 0.03 * stretch,
      scaleY: lerp(0.93, 1, arrived) - 0.025 * stretch,
      rotateDeg: 2.2 * swing(share) * (1 - 0.35 * share),
      auraScale: lerp(0.82, 1, arrived),
      auraOpacity: lerp(0, aura, arrived),
    }
  }
  const resting = t - 0.46
  const idle = smoothstep(resting / 0.4)
  const breath = idle * swing(resting / 3.2)
  return {
    opacity: 1,
    translateY: 0,
    scaleX: 1 - 0.008 * breath,
    scaleY: 1 + 0.014 * breath,
    rotateDeg: 1.25 * idle * swing(resting / 4.4),
    auraScale: 1 + 0.02 * breath,
    auraOpacity: aura,
  }
}

/** Overshoots before it settles at 1. */
function easeOutBack(share: number): number {
  const left = clamp01(share) - 1
  return 1 + 2.6 * left ** 3 + 1.6 * left ** 2
}

function hopWhenTapped(body: Body, share: number): void {
  const crouch = share < 0.14 ? arch(share / 0.14) : 0
  const hop = arch(clamp01((share - 0.14) / 0.56))
  const landing = share > 0.7 ? arch((share - 0.7) / 0.3) : 0
  body.translateY += 2 * crouch - STAGE.tapHopPx * hop + 1.8 * landing
  body.scaleX += 0.065 * crouch - 0.05 * hop + 0.06 * landing
  body.scaleY += -0.06 * crouch + 0.06 * hop - 0.055 * landing
  body.rotateDeg += 2.4 * hop - landing
}

function nodWhenTapped(body: Body, share: number): void {
  body.scaleX -= 0.032 * arch(share)
  body.scaleY += 0.05 * arch(share)
  body.rotateDeg += 2.3 * swing(share)
}

/** Narrower and fainter the higher the fox hops, darker while it squashes. */
function groundShadow({ translateY, scaleX }: Body, hop: number) {
  const lift = clamp01(max(0, -translateY) / hop)
  const squash = 0.65 * max(0, scaleX - 1)
  return {
    shadowScaleX: max(0.64, 1 - STAGE.shadowLiftShrinkFactor * lift + squash),
    shadowOpacity:
      lift > 0.02
        ? lerp(STAGE.shadowBaseOpacity, STAGE.shadowMinOpacity, lift)
        : min(STAGE.shadowPeakOpacity, STAGE.shadowBaseOpacity + 0.45 * squash),
  }
}

const NO_RING = { ringScale: STAGE.ringStartScale, ringOpacity: 0 }

function ring(time: number, tapped: boolean) {
  const share = (time - (tapped ? 0.04 : STAGE.ringStartSec)) / STAGE.ringDurationSec
  if (share <= 0 || share >= 1) return NO_RING
  return {
    ringScale: lerp(STAGE.ringStartScale, STAGE.ringEndScale, easeOutCubic(share)),
    ringOpacity: STAGE.ringPeakOpacity * arch(share) * (1 - 0.45 * share),
  }
}

function flyingSparks(
  mood: MascotMood,
  size: number,
  time: number,
  tapped: boolean,
): MascotSpark[] {
  const flying: MascotSpark[] = []
  for (const spark of STAGE.sparks) {
    if (spark.id === 'lower-left-star' && mood !== 'milestone') continue
    const start = tapped ? max(0, spark.delaySec - 0.12) : spark.delaySec
    const share = (time - start) / spark.durationSec
    if (share <= 0 || share >= 1) continue
    const opacity = arch(share)
    if (opacity <= STAGE.sparkOpacityFloor) continue
    const flown = easeOutCubic(share)
    flying.push({
      id: spark.id,
      x: lerp(spark.startX, spark.endX, flown) * size,
      y: lerp(spark.startY, spark.endY, flown) * size - 0.055 * size * opacity,
      scale:
        share < 0.25
          ? lerp(0.2, 1.12, easeOutCubic(share / 0.25))
          : lerp(1.12, 0.35, (share - 0.25) / 0.75),
      opacity,
      rotateDeg: spark.spinDeg * flown,
      size: spark.size,
      kind: spark.kind,
      tone: spark.tone,
    })
  }
  return flying
}

function twinkles(size: number, elapsed: number): MascotTwinkle[] {
  const shining: MascotTwinkle[] = []
  const shown = smoothstep((elapsed - 0.95) / 0.5)
  for (const { id, x, y, size: side, periodSec, phaseSec, tone } of STAGE.ambientTwinkles) {
    const wave = swing((elapsed + phaseSec) / periodSec)
    const glow = max(0, wave)
    const opacity = 0.72 * shown * glow ** 1.5
    if (opacity <= STAGE.sparkOpacityFloor) continue
    shining.push({
      id,
      x: x * size,
      y: y * size,
      scale: 0.45 + 0.55 * glow,
      opacity,
      rotateDeg: 18 * wave,
      size: side,
      tone,
    })
  }
  return shining
}

const stillFrame = (festive: boolean, size: number): CompletionMascotFrame => ({
  opacity: 1,
  translateX: 0,
  translateY: 0,
  scaleX: 1,
  scaleY: 1,
  rotateDeg: 0,
  shadowScaleX: 1,
  shadowOpacity: STAGE.shadowBaseOpacity,
  auraScale: 1,
  auraOpacity: festive ? STAGE.auraRestingOpacity : STAGE.auraCalmOpacity,
  ringScale: 1,
  ringOpacity: 0,
  sparks: [],
  twinkles: festive
    ? STAGE.ambientTwinkles.map(({ id, x, y, size: side, tone }) => ({
        id,
        x: x * size,
        y: y * size,
        scale: 0.85,
        opacity: 0.55,
        rotateDeg: 0,
        size: side,
        tone,
      }))
    : [],
})
