// What a fox can do. Points are in the units of its drawing, with what it talks about to its right.
import type { FoxPose } from '../../artwork/fox.ts'
import { swing } from './canvas.ts'
import type { Placement } from './canvas.ts'

type Point = [number, number]

/**
 * Whatever a pose leaves out, the actor fills in: no lift, no turn, paws at its sides, open eyes
 * and a smile.
 */
export type Pose = Pick<FoxPose, 'eyes' | 'mouth' | 'tilt'> & {
  left?: Point
  right?: Point
  /** How far it has left the ground. */
  lift?: number
  lean?: number
  /** How far the head sinks. */
  nod?: number
  /** Between -1 and 1: which foot is in the air. */
  stride?: number
  /** Where the scene's first subject is, when the fox has it. */
  held?: Placement & { behind?: boolean }
}

export type Act = {
  /**
   * Has to depend on `time` alone, in seconds, since frames are drawn from their time and not from
   * the frame before.
   */
  pose(time: number): Pose
  /** A picture that floats beside the head. */
  sign?: string
  /** What becomes of the scene's first subject. */
  takes?: 'paws' | 'thought' | 'vehicle'
  /** Units a second by which the land passes. */
  speed?: number
  /** What covers the fox up to its chest. */
  cover?: 'quilt' | 'water'
}

/**
 * The sine's lower half is folded up, hence the doubled period. With 0.55 it touches 0 at 0, 0.55
 * and 1.1 seconds and peaks halfway between.
 */
const bounce = (time: number, period: number) => Math.abs(swing(time, 2 * period))
/**
 * Starts at 0, reaches 1 at half the period and returns smoothly: with a period of 2 it is 0.5
 * after half a second.
 */
const between = (time: number, period: number) => (1 - Math.cos((2 * Math.PI * time) / period)) / 2

/**
 * The paws are worked out from the picture, so they stay on its edges as it moves: a size of 200
 * puts them at x 172 and 340, 22 below its middle.
 */
const carrying = (y: number, size: number, turn = 0): Pose => ({
  held: { x: 256, y, size, turn },
  left: [256 - size * 0.42, y + 22],
  right: [256 + size * 0.42, y + 22],
})

/**
 * One step a period, two to the cycle. With 0.36, at 0.18 seconds the stride is 1, the lift 14 and
 * the lean 7, with one paw down at 432 and the other up at 388. The lift is 0 whenever the feet
 * change over.
 */
const stepping = (time: number, period: number): Pose => ({
  stride: swing(time, 2 * period),
  lift: 14 * bounce(time, period),
  lean: 4 + 3 * swing(time, 2 * period),
  left: [150, 410 + 22 * swing(time, 2 * period)],
  right: [362, 410 - 22 * swing(time, 2 * period)],
})

/**
 * The keys are also the words by which a scene asks for an act. An act that takes its subject in
 * the `paws` must give `held`, or the subject has no position and is not drawn.
 */
export const ACTS: Record<string, Act> = {
  talk: { pose: (t) => ({ tilt: 4 * swing(t, 2.4), right: [392, 400 + 12 * swing(t, 1.2)] }) },
  point: { pose: (t) => ({ tilt: 6, lean: 3, right: [438 + 12 * swing(t, 0.9), 352] }) },
  wave: {
    // Both coordinates follow the same swing, so the paw runs along a slant between (414, 304) and
    // (458, 332).
    pose: (t) => ({
      eyes: 'happy',
      tilt: -7,
      right: [436 + 22 * swing(t, 0.55), 318 + 14 * swing(t, 0.55)],
    }),
  },
  bow: {
    // The eyes follow the depth of the bow, not the clock: they are shut from about 0.37 to 1.63
    // seconds of each two.
    pose: (t) => ({
      eyes: between(t, 2) > 0.3 ? 'closed' : 'open',
      nod: 52 * between(t, 2),
      left: [236, 436],
      right: [276, 436],
    }),
  },
  cheer: {
    sign: 'sparkles',
    pose: (t) => ({
      eyes: 'happy',
      lift: 42 * bounce(t, 0.55),
      left: [84, 330],
      right: [428, 330],
    }),
  },
  love: {
    sign: 'two-hearts',
    pose: (t) => ({ eyes: 'happy', tilt: 8 * swing(t, 1.4), left: [180, 340], right: [332, 340] }),
  },
  ask: {
    sign: 'red-question-mark',
    pose: (t) => ({ tilt: 10 + 3 * swing(t, 1.8), right: [306, 356] }),
  },
  idea: {
    sign: 'light-bulb',
    pose: (t) => ({ tilt: -5, lift: 12 * bounce(t, 0.8), right: [440, 322] }),
  },
  shock: {
    sign: 'red-exclamation-mark',
    // The fourth power keeps it near the ground and makes the hop sudden: halfway up the plain
    // bounce, the lift is 1.6 and not 13.
    pose: (t) => ({
      mouth: 'open',
      lean: -7,
      lift: 26 * bounce(t, 0.9) ** 4,
      left: [96, 350],
      right: [416, 350],
    }),
  },
  no: {
    // The left paw is to the right of the right one, which crosses the arms.
    pose: (t) => ({
      eyes: 'closed',
      mouth: 'flat',
      tilt: 8 * swing(t, 0.7),
      left: [290, 384],
      right: [222, 384],
    }),
  },
  worry: {
    sign: 'sweat-droplets',
    pose: (t) => ({
      eyes: 'worried',
      mouth: 'flat',
      tilt: -5 + 2 * swing(t, 1.5),
      left: [238, 400],
      right: [274, 400],
    }),
  },
  tired: {
    sign: 'dizzy',
    // Nod and lean have different periods, so the sway does not visibly repeat with each nod.
    pose: (t) => ({
      eyes: 'closed',
      mouth: 'flat',
      nod: 18 + 8 * swing(t, 1.8),
      tilt: 9,
      lean: 3 * swing(t, 2.4),
    }),
  },
  shiver: {
    sign: 'snowflake',
    // A cycle of 0.16 seconds is four frames of 40 ms. Much faster, and the frames would no longer
    // show the swing as it is.
    pose: (t) => ({
      eyes: 'worried',
      mouth: 'flat',
      lean: 1.6 * swing(t, 0.16),
      left: [296, 392],
      right: [216, 404],
    }),
  },
  sing: {
    sign: 'musical-notes',
    // The head turns inside the leaning body, so the two add up to 12 degrees at the peak. One paw
    // rises as the other sinks.
    pose: (t) => ({
      eyes: 'happy',
      lean: 6 * swing(t, 1.2),
      tilt: 6 * swing(t, 1.2),
      left: [110, 376 + 26 * swing(t, 1.2)],
      right: [402, 376 - 26 * swing(t, 1.2)],
    }),
  },
  look: { pose: (t) => ({ tilt: -11 + 2 * swing(t, 2), lean: 3, right: [432, 318] }) },
  sleep: {
    sign: 'zzz',
    cover: 'quilt',
    pose: (t) => ({ eyes: 'closed', tilt: 11, nod: 20 + 6 * swing(t, 2.4) }),
  },
  wake: {
    cover: 'quilt',
    // The eyes stay shut for the first 0.9 seconds of the shot and do not shut for that long
    // again, though the stretch repeats.
    pose: (t) => ({
      eyes: t < 0.9 ? 'closed' : 'open',
      tilt: 6 * swing(t, 2.2),
      left: [80, 340 - 26 * between(t, 2)],
      right: [432, 340 - 26 * between(t, 2)],
    }),
  },
  swim: {
    cover: 'water',
    // The lift goes below 0 here, so the fox sinks as well as rises.
    pose: (t) => ({
      eyes: 'happy',
      lift: 10 * swing(t, 1.2),
      lean: 5 * swing(t, 1.2),
      left: [100, 372 + 30 * swing(t, 1.2)],
      right: [412, 372 - 30 * swing(t, 1.2)],
    }),
  },
  walk: { speed: 26, pose: (t) => stepping(t, 0.36) },
  run: { speed: 44, pose: (t) => ({ ...stepping(t, 0.2), lean: 12 }) },
  ride: {
    takes: 'vehicle',
    speed: 44,
    pose: (t) => ({ eyes: 'happy', tilt: 5 * swing(t, 1), right: [436, 320 + 14 * swing(t, 0.5)] }),
  },
  think: { takes: 'thought', pose: (t) => ({ tilt: -8 + 2 * swing(t, 2), right: [300, 358] }) },
  hold: {
    takes: 'paws',
    pose: (t) => ({ ...carrying(410 + 6 * swing(t, 1.2), 200), tilt: 5 * swing(t, 2.4) }),
  },
  eat: {
    takes: 'paws',
    // The food rises from 418 to 374 and the paws with it. The eyes change halfway up.
    pose: (t) => ({
      ...carrying(418 - 44 * between(t, 1.5), 180),
      eyes: between(t, 1.5) > 0.5 ? 'happy' : 'down',
    }),
  },
  drink: {
    takes: 'paws',
    // Height and turn share one curve, so the cup is tipped furthest when it is highest. The eyes
    // close for the top of that movement.
    pose: (t) => ({
      ...carrying(416 - 50 * between(t, 2.2), 170, -14 * between(t, 2.2)),
      eyes: between(t, 2.2) > 0.6 ? 'closed' : 'open',
    }),
  },
  read: {
    takes: 'paws',
    pose: (t) => ({ ...carrying(412, 210), eyes: 'down', nod: 8, tilt: 4 * swing(t, 1.6) }),
  },
  use: {
    takes: 'paws',
    pose: (t) => {
      // Up and down goes twice as fast as side to side, so the paw draws a flat figure of eight.
      // The tool is placed from the paw and cannot drift away from it.
      const [x, y] = [372 + 20 * swing(t, 0.5), 420 + 8 * swing(t, 0.25)]
      return { eyes: 'down', tilt: 7, right: [x, y], held: { x: x + 24, y: y - 30, size: 160 } }
    },
  },
  show: {
    takes: 'paws',
    pose: (t) => ({
      tilt: -5,
      right: [428, 396],
      held: { x: 484, y: 336 + 8 * swing(t, 1), size: 210, turn: 5 * swing(t, 2) },
    }),
  },
  phone: {
    takes: 'paws',
    pose: (t) => ({
      tilt: 8 + 2 * swing(t, 1.4),
      right: [418, 336],
      held: { x: 428, y: 280, size: 150, turn: 14 },
    }),
  },
  shelter: {
    takes: 'paws',
    speed: 18,
    // The order matters: `right` replaces the swinging paw from `stepping`, while the other goes
    // on swinging. The picture is larger than the fox, so it is drawn behind.
    pose: (t) => ({
      ...stepping(t, 0.45),
      right: [410, 350],
      held: { x: 340, y: 90, size: 600, turn: -14, behind: true },
    }),
  },
  wear: {
    takes: 'paws',
    sign: 'sparkles',
    // What is held leans with the body but does not tilt with the head. With a `tilt` here, the
    // head would turn away from under the picture.
    pose: (t) => ({
      eyes: 'happy',
      lean: 4 * swing(t, 1.6),
      left: [112, 390],
      right: [400, 390],
      held: { x: 256, y: 92, size: 220 },
    }),
  },
}
