/*
 * Pins the pose function to numbers at chosen moments, which needs no rendering and no clock
 * because mood, seconds and pulse are its whole input. One table checks the posture of each mood,
 * of the joy pulse and of an unknown mood; another walks the eyelids through a blink; the last
 * test fixes the limit below which joy does not show.
 */
import { expect, it } from 'vitest'
import { computePose } from './computePose'
import type { FoxPose } from './computePose'

/** When a swing of so many radians a second is at its height for the first time. */
const heightOf = (speed: number) => Math.PI / 2 / speed

// At heightOf(3), about 0.524 s, sin(3t) is 1, so 'ready' must stretch to 1 + 0.02 and spread its
// ears by 5 + 4 = 9. The map of postures has no 'constructor', so there the breathing defaults
// stay.
it.each<[string, string, number, number, Partial<FoxPose>]>([
  [
    'waves in its still pose',
    'wave',
    0.4,
    0,
    {
      blink: 0,
      happyFace: 0,
      waveOsc: 0.243,
      headRot: -1.466,
      earLeftRot: -4.17,
      earRightRot: 4.17,
    },
  ],
  [
    'points something out',
    'guide',
    1,
    0,
    { guidePump: 1, headRot: 2.5, headY: -4, earLeftRot: -10, earRightRot: 10, gazeY: -2 },
  ],
  [
    'looks down at its tablet',
    'tablet',
    1,
    0,
    { lookingAtTablet: 1, headRot: 3.5, headY: 6, gazeY: 10.5 },
  ],
  [
    'pricks its left ear',
    'listen',
    heightOf(1.6),
    0,
    { earLeftRot: -12, earRightRot: 4 + 8 * Math.cos(1.5), gazeY: -1.5 },
  ],
  [
    'bounces',
    'ready',
    heightOf(3),
    0,
    { rootScaleY: 1.02, rootScaleX: 0.986, earLeftRot: -9, earRightRot: 9 },
  ],
  ['nods', 'scholar', heightOf(2.2), 0, { headRot: 1.2, headY: 3, earLeftRot: -7, gazeX: 2.5 }],
  [
    'moves to the beat',
    'headphones',
    heightOf(4.2),
    0,
    { rootScaleY: 1.016, headRot: 4.8, headY: 3.5, earLeftRot: 1, earRightRot: 7, gazeX: 2 },
  ],
  [
    'leaps',
    'allin',
    heightOf(5.6),
    0,
    { rootScaleY: 1.032, rootScaleX: 0.98, headRot: 3.5, headY: -6, earLeftRot: -13 },
  ],
  [
    'rejoices',
    'wave',
    1,
    1,
    {
      headY: -6,
      earLeftRot: -13.88,
      earRightRot: 13.88,
      happyFace: 1,
      rootScaleY: 1.0412,
      rootScaleX: 0.9751,
    },
  ],
  [
    'breathes in a mood it does not know',
    'constructor',
    0.4,
    0,
    {
      headRot: 0,
      headY: 0,
      earLeftRot: 0,
      gazeX: 0,
      gazeY: 0,
      tailRot: 8 * Math.sin(1.12),
      rootScaleY: 1 + 0.013 * Math.sin(0.84),
      guidePump: 0.342,
      lookingAtTablet: 0.312,
    },
  ],
])('%s', (_, mood, elapsed, pulse, expected) => {
  const pose = computePose(mood, elapsed, pulse)
  for (const [part, value] of Object.entries(expected)) {
    // The tolerance allows for expected values that are rounded, such as 0.243.
    expect(Math.abs(pose[part as keyof FoxPose] - value), part).toBeLessThan(0.005)
  }
})

// The first shut rises from 1.9 to 1.97 s, so 1.935 is halfway. The second reaches 0.85, so its
// halfway point at 2.28 gives 0.425. The last row repeats the first peak one period later.
it.each([
  [1.9, 0],
  [1.935, 0.5],
  [1.99, 1],
  [2.065, 0.5],
  [2.12, 0],
  [2.28, 0.425],
  [2.32, 0.85],
  [2.43, 0],
  [3.5 + 1.99, 1],
])('%d s after it appeared its eyelids are at %d', (elapsed, blink) => {
  expect(computePose('ready', elapsed, 0).blink).toBeCloseTo(blink, 6)
})

it('shows no joy too weak to be seen', () => {
  const pose = computePose('wave', 0.7, 0)
  // The limit itself is excluded: a pulse of exactly 0.01 is reported but moves nothing.
  expect(computePose('wave', 0.7, 0.01)).toEqual({ ...pose, reactPulse: 0.01 })
})
