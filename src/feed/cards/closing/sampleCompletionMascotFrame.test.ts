import { expect, it } from 'vitest'
import { sampleCompletionMascotFrame } from './sampleCompletionMascotFrame'

const SIZE = 148
const sample = (mood: Parameters<typeof sampleCompletionMascotFrame>[0], t: number, tap = -1) =>
  sampleCompletionMascotFrame(mood, SIZE, t, tap)

/** To four decimals, without the signs of zeros. */
const rounded = <T>(value: T): T =>
  JSON.parse(
    JSON.stringify(value, (_, part) =>
      typeof part === 'number' ? Math.round(part * 10_000) / 10_000 + 0 : part,
    ),
  ) as T

it.each([
  [
    'appears crouching',
    sample('celebrate', 0),
    {
      opacity: 0,
      translateX: 0,
      translateY: 5,
      scaleX: 0.84,
      scaleY: 0.84,
      rotateDeg: -0.5,
      auraScale: 0.74,
      auraOpacity: 0,
      shadowScaleX: 1,
      shadowOpacity: 0.145,
      ringScale: 0.64,
      ringOpacity: 0,
      sparks: [],
      twinkles: [],
    },
  ],
  [
    'hops higher for a milestone',
    sample('milestone', 0.25),
    { translateY: -17.1875, rotateDeg: 2.5625 },
  ],
  ['hops for a goal', sample('celebrate', 0.25), { translateY: -14.5625, rotateDeg: 1.95 }],
  [
    'falls',
    sample('milestone', 0.45),
    {
      translateY: -14.4,
      scaleX: 0.97,
      scaleY: 1.03,
      rotateDeg: 2.05,
      shadowScaleX: 0.7696,
      shadowOpacity: 0.0874,
      auraScale: 1.06,
      auraOpacity: 0.68,
      ringScale: 1.3541,
      ringOpacity: 0.3298,
    },
  ],
  [
    'settles in calmly',
    sample('calm', 0.2),
    {
      opacity: 0.8658,
      translateY: 1.2935,
      scaleX: 1.0052,
      scaleY: 1.0052,
      rotateDeg: -0.2156,
      auraOpacity: 0.4281,
    },
  ],
  [
    'hops again when tapped',
    sample('celebrate', 5, 0.31),
    {
      translateY: -9.9107,
      scaleX: 0.9476,
      scaleY: 1.0663,
      rotateDeg: 1.701,
      ringScale: 1.3177,
      ringOpacity: 0.3301,
    },
  ],
  [
    'stays on the ground when tapped in a calm mood',
    sample('calm', 5, 0.155),
    {
      translateY: 0,
      scaleX: 0.9695,
      scaleY: 1.0482,
      rotateDeg: 1.5509,
      sparks: [],
      ringOpacity: 0,
    },
  ],
])('%s', (_, frame, expected) => {
  expect(rounded(frame)).toMatchObject(expected)
})

it('lets sparks fly', () => {
  const { sparks } = rounded(sample('milestone', 0.45))
  expect(sparks).toHaveLength(6)
  expect(sparks[0]).toEqual({
    id: 'top-left-star',
    x: -58.4048,
    y: -55.5993,
    scale: 0.9237,
    opacity: 0.983,
    rotateDeg: -34.6705,
    size: 16,
    kind: 'star',
    tone: 'gold',
  })
  expect(sample('celebrate', 0.45).sparks).toHaveLength(5)
  expect(sample('celebrate', 5, 0.31).sparks).toHaveLength(5)
  expect(sample('celebrate', 5, 0.8)).toMatchObject({ sparks: [], ringOpacity: 0 })
})

// The numbers of each phase are written down apart, so a slip shows as a jump from one to the next.
it.each([
  ['celebrate', 0.14],
  ['celebrate', 0.36],
  ['calm', 0.42],
  ['curious', 0.46],
] as const)('the %s fox moves on smoothly at %d s', (mood, boundary) => {
  const before = sample(mood, boundary - 1e-7)
  const after = sample(mood, boundary)
  for (const part of ['translateY', 'rotateDeg', 'auraScale', 'auraOpacity', 'opacity'] as const) {
    expect(after[part], part).toBeCloseTo(before[part], 3)
  }
})

it('twinkles once it has landed', () => {
  const moments = Array.from({ length: 200 }, (_, index) => index / 20)
  const shining = moments.filter((t) => sample('celebrate', t).twinkles.length > 0)
  expect(shining[0]).toBeGreaterThan(0.95)
  expect(shining.length).toBeGreaterThan(50)
  expect(moments.some((t) => sample('curious', t, t / 2).twinkles.length > 0)).toBe(false)
})

it('stands still for those who want less motion', () => {
  const still = sampleCompletionMascotFrame('milestone', SIZE, 0, 0, true)
  expect(rounded(still)).toMatchObject({
    opacity: 1,
    translateY: 0,
    sparks: [],
    twinkles: [
      { id: 'twinkle-nw', x: -56.24, y: -45.88, scale: 0.85, opacity: 0.55 },
      { id: 'twinkle-ne', x: 59.2, y: -35.52, scale: 0.85, opacity: 0.55 },
    ],
  })
  expect(sampleCompletionMascotFrame('calm', SIZE, 0, 0, true)).toMatchObject({
    auraOpacity: 0.5,
    twinkles: [],
  })
})
