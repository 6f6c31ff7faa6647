/*
 * Pins the scene at five times of day to exact colours, arc positions and strengths, then checks
 * that seconds count too. A row may list fewer colours or fields than a scene has, and only the
 * listed ones are compared.
 */
import { expect, it } from 'vitest'
import { profileSceneryAt } from './profileSceneryAt'

/**
 * Without a zone the string is read as local time.
 */
const at = (clock: string) => profileSceneryAt(new Date(`2024-05-01T${clock}`))
const EAST = { x: 88, y: 12 }
const WEST = { x: 12, y: 12 }

// At 06:00 the minute is 360: daylight is (360 - 330) / 42 and starlight 1 - 80 / 83. At 18:00,
// minute 1080, daylight is 1 - 15 / 45. With the sun in the east the shadows shift by (50 - 88) ×
// 0.58 = -22.04.
it.each([
  [
    '00:00:00',
    ['#14234ae6', '#37477678', '#7e96b9ff', '#3d527eff', '#afd3ffc4', '#245141ff'],
    { day: EAST, night: { x: 50, y: 24 }, daylight: 0, starlight: 1, shadowOffset: -22.04 },
  ],
  [
    '06:00:00',
    ['#bcafab8a'],
    { day: EAST, night: WEST, daylight: 30 / 42, starlight: 3 / 83, shadowOffset: -22.04 },
  ],
  [
    '12:00:00',
    ['#fff4cd00', '#fff0b900', '#fffefaff', '#f2e6c0ff', '#effff5ff', '#8fb548ff'],
    { day: { x: 50, y: 24 }, night: EAST, daylight: 1, starlight: 0, shadowOffset: 0 },
  ],
  [
    '18:00:00',
    ['#ffb7855c', '#ff96787d'],
    { day: WEST, night: EAST, daylight: 2 / 3, starlight: 0, shadowOffset: 22.04 },
  ],
  ['23:59:59', ['#14234ae6', '#37477678'], { day: WEST, daylight: 0, starlight: 1 }],
])('paints the landscape of %s', (clock, colors, light) => {
  const scene = at(clock)
  const { sky, horizon, cloudTop, cloudBase, water, leaf } = scene
  const painted = [sky.color, horizon.color, cloudTop, cloudBase, water, leaf]
  expect(painted.slice(0, colors.length)).toEqual(colors)
  for (const [part, expected] of Object.entries(light)) {
    const value = scene[part as keyof typeof light]
    if (typeof expected === 'number') expect(value, part).toBeCloseTo(expected, 9)
    else
      expect(value, part).toEqual({
        x: expect.closeTo(expected.x, 9),
        y: expect.closeTo(expected.y, 9),
      })
  }
})

it('changes with the seconds', () => {
  const [before, after] = [at('06:00:00'), at('06:00:30')]
  // Half a minute is 0.5 / 40 of the way between the two frames, over which the alpha falls by
  // 0.08: a change of -0.001.
  expect(after.sky.alpha - before.sky.alpha).toBeCloseTo((-0.08 * 0.5) / 40, 9)
})
