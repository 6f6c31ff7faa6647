import { expect, it } from 'vitest'
import { predictMemoryStep, resolveMemoryTier } from './memoryTier'

it.each([
  ['review', 21, 3, 4],
  ['review', 20, 3, 3],
  ['review', 7, 3, 3],
  ['review', 6, 1, 2],
  ['learning', 30, 2, 2],
  ['learning', 0, 1, 1],
  ['relearning', 0, 0, 1],
  ['new', 0, 0, 0],
])(
  'puts a word in %s, due in %i days, met %i times on tier %i',
  (phase, scheduledDays, reps, tier) => {
    expect(resolveMemoryTier({ phase, scheduledDays, reps, manual: false })).toBe(tier)
  },
)

it.each([
  [3, 'failed', { fromTier: 3, toTier: 1, cueShift: 'restore_subtitle' }],
  [1, 'failed', { fromTier: 1, toTier: 1, cueShift: null }],
  [0, 'passed', { fromTier: 1, toTier: 2, cueShift: 'hide_subtitle', nextScheduledDays: 4 }],
  [4, 'passed', { fromTier: 3, toTier: 4, kind: 'graduated' }],
] as const)('predicts the step of a word on tier %i that %s', (tier, outcome, step) => {
  expect(predictMemoryStep(tier, outcome)).toMatchObject(step)
})
