import { smoothstep } from '@/lib/interpolation'

export type FoxMood =
  'wave' | 'guide' | 'tablet' | 'listen' | 'ready' | 'scholar' | 'headphones' | 'allin'

/**
 * Lengths in units of the fox's canvas, 599 wide and 656 high, y downwards. Angles in degrees,
 * clockwise. Left and right are those of the screen.
 */
export type FoxPose = Posture &
  Cycles & {
    /** Seconds, for props that move along. */
    elapsed: number
    /** How far the eyelids are closed, from 0 to 1. */
    blink: number
    happyFace: number
    reactPulse: number
  }

type Posture = {
  rootScaleX: number
  rootScaleY: number
  headRot: number
  headY: number
  earLeftRot: number
  earRightRot: number
  tailRot: number
  gazeX: number
  gazeY: number
}

/** What the props follow, whichever of them the mood shows. */
type Cycles = {
  waveOsc: number
  guidePump: number
  lookingAtTablet: number
  stylusTap: number
}

const { sin, max, abs } = Math

/** The fox at one moment. `pulse` is the strength of its joy about what the learner just did, 0 to 1. */
export function computePose(mood: string, elapsed: number, pulse: number): FoxPose {
  const waving = rises(phase(elapsed, 3.2), 0.04, 0.14, 0.62, 0.74)
  const lookingAtTablet = rises(phase(elapsed, 4.4), 0.05, 0.16, 0.46, 0.58)
  const cycles = {
    waveOsc: waving * sin(7.2 * elapsed),
    guidePump: rises(phase(elapsed, 2.8), 0.08, 0.24, 0.42, 0.6),
    lookingAtTablet,
    stylusTap: lookingAtTablet * sin(16 * elapsed),
  }
  const breath = sin(2.1 * elapsed)
  const pose: FoxPose = {
    elapsed,
    rootScaleX: 1 - 0.008 * breath,
    rootScaleY: 1 + 0.013 * breath,
    headRot: 0,
    headY: 0,
    earLeftRot: 0,
    earRightRot: 0,
    tailRot: 8 * sin(2.8 * elapsed),
    gazeX: 0,
    gazeY: 0,
    blink: blinkAt(elapsed % 3.5),
    happyFace: 0,
    ...cycles,
    reactPulse: pulse,
    ...POSTURES.get(mood)?.({ t: elapsed, waving, breath, ...cycles }),
  }
  if (pulse > 0.01) rejoice(pose, pulse)
  return pose
}

type Signals = Cycles & { t: number; waving: number; breath: number }

const POSTURES: ReadonlyMap<string, (signals: Signals) => Partial<Posture>> = new Map<
  FoxMood,
  (signals: Signals) => Partial<Posture>
>([
  [
    'wave',
    ({ t, waving, waveOsc }) => ({
      headRot: -2 + 2.2 * waveOsc,
      ...earsSpreadBy(3 - 3.2 * sin(2.1 * t - 0.3) + 3 * waving),
      tailRot: 10 * sin(4 * t),
      gazeX: 1.5 * waveOsc,
      gazeY: -1,
    }),
  ],
  [
    'guide',
    ({ t, breath, guidePump }) => ({
      rootScaleY: 1 + 0.014 * breath + 0.022 * guidePump,
      rootScaleX: 1 - 0.008 * breath - 0.012 * guidePump,
      headRot: -2.5 + 5 * guidePump,
      headY: -4 * guidePump,
      ...earsSpreadBy(3 + 7 * guidePump),
      tailRot: 11 * sin(4.8 * t),
      gazeY: -2,
    }),
  ],
  [
    'tablet',
    ({ t, lookingAtTablet: down, stylusTap }) => ({
      headRot: 3.5 * down - 2.2 * (1 - down),
      headY: 6 * down,
      ...earsSpreadBy(2 + 4 * (1 - down) - 2.5 * sin(2.8 * t)),
      tailRot: 8 * sin(3.4 * t),
      gazeX: 4.5 * (1 - down) + 1.2 * stylusTap,
      gazeY: 10.5 * down - 2.5 * (1 - down),
    }),
  ],
  [
    'listen',
    ({ t }) => ({
      headRot: 5.5 * sin(1.8 * t),
      // Pricks one ear after the other.
      earLeftRot: -4 - 8 * max(0, sin(1.6 * t)),
      earRightRot: 4 + 8 * max(0, sin(1.6 * t + 1.5)),
      tailRot: 10 * sin(4.5 * t),
      gazeX: 4 + 1.5 * sin(1.8 * t),
      gazeY: -1.5,
    }),
  ],
  [
    'ready',
    ({ t }) => ({
      rootScaleY: 1 + 0.02 * sin(3 * t),
      rootScaleX: 1 - 0.014 * sin(3 * t),
      headRot: 2.5 * sin(1.7 * t),
      ...earsSpreadBy(5 + 4 * max(0, sin(3 * t))),
      tailRot: 11 * sin(5.2 * t),
      gazeY: -1,
    }),
  ],
  [
    'scholar',
    ({ t }) => ({
      headRot: -2 + 3.2 * sin(2.2 * t),
      headY: 3 * max(0, sin(2.2 * t)),
      ...earsSpreadBy(4 + 3 * max(0, sin(2.2 * t))),
      tailRot: 7 * sin(3 * t),
      gazeX: 2.5,
      gazeY: -1.5,
    }),
  ],
  [
    'headphones',
    ({ t }) => {
      const beat = sin(4.2 * t)
      return {
        rootScaleY: 1 + 0.016 * beat,
        rootScaleX: 1 - 0.01 * beat,
        headRot: 4.8 * beat,
        headY: 3.5 * abs(beat),
        // Both swing the same way.
        earLeftRot: -3 + 4 * beat,
        earRightRot: 3 + 4 * beat,
        tailRot: 12 * sin(5.4 * t),
        gazeX: 2 * beat,
        gazeY: 1.5,
      }
    },
  ],
  [
    'allin',
    ({ t }) => {
      const leap = max(0, sin(5.6 * t))
      return {
        rootScaleY: 1 + 0.032 * leap,
        rootScaleX: 1 - 0.02 * leap,
        headRot: 3.5 * sin(5.6 * t),
        headY: -6 * leap,
        ...earsSpreadBy(7 + 6 * leap),
        tailRot: 14 * sin(7.2 * t),
        gazeY: -2,
      }
    },
  ],
])

const earsSpreadBy = (angle: number) => ({ earLeftRot: -angle, earRightRot: angle })

/** Shuts its eyes, and soon after once more, not quite. */
const blinkAt = (second: number) =>
  max(rises(second, 1.9, 1.97, 2.01, 2.12), 0.85 * rises(second, 2.25, 2.31, 2.34, 2.43))

function rejoice(pose: FoxPose, pulse: number): void {
  pose.rootScaleY += 0.03 * pulse
  pose.rootScaleX -= 0.018 * pulse
  pose.headY -= 6 * pulse
  pose.earLeftRot -= 11 * pulse
  pose.earRightRot += 11 * pulse
  pose.happyFace = pulse
}

const phase = (elapsed: number, period: number) => (elapsed % period) / period

/** Goes from 0 to 1 between the first two moments, and back between the last two. */
const rises = (moment: number, from: number, up: number, until: number, down: number) =>
  smoothstep((moment - from) / (up - from)) - smoothstep((moment - until) / (down - until))
