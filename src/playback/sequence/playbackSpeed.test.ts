/*
 * Tests how a playback rate is worked out from a preference, and how rates, targets and stored
 * preferences are brought into range or refused.
 */
import { expect, it } from 'vitest'
import { boundRate, boundTarget, decodeSpeedPreference, resolveSpeed } from './playbackSpeed'

// The target is 4 beats a second: a clip at 8 needs 0.5, which is just in reach, while one at 10
// needs 0.4 and is held at 0.5. The chosen rate of 1.5 must not show up in any row.
it.each([
  { speaks: 8, rate: 0.5, status: 'uniform' },
  { speaks: 10, rate: 0.5, status: 'limited' },
  { speaks: 2, rate: 2, status: 'uniform' },
  { speaks: 1, rate: 2, status: 'limited' },
  { speaks: 3, rate: 1.33, status: 'uniform' },
  { speaks: null, rate: 1, status: 'unavailable' },
  { speaks: 0, rate: 1, status: 'unavailable' },
])('plays a clip of $speaks beats a second at $rate', ({ speaks, rate, status }) => {
  expect(resolveSpeed({ mode: 'uniform', target: 4 }, 1.5, speaks)).toEqual({ rate, status })
})

it.each([
  [1.234, 1.23],
  [3, 2],
  [0.1, 0.5],
  [NaN, 1],
])('plays at the chosen rate %s as %s', (chosen, rate) => {
  expect(boundRate(chosen)).toBe(rate)
  // In manual mode neither the target nor the clip's 8 beats a second may change the rate.
  const resolved = resolveSpeed({ mode: 'manual', target: 4 }, chosen, 8)
  expect(resolved).toEqual({ rate, status: 'manual' })
})

it.each([
  [8.04, 8],
  [1, 2],
  [4.25, 4.3],
  [Infinity, 4],
])('bounds the target %s to %s', (chosen, target) => {
  expect(boundTarget(chosen)).toBe(target)
  // boundTarget replaces Infinity with the default, but the decoder refuses it, so that row skips
  // the second check.
  if (Number.isFinite(chosen)) {
    expect(decodeSpeedPreference({ mode: 'uniform', target: chosen, old: 1 })).toEqual({
      mode: 'uniform',
      target,
    })
  }
})

it.each([null, { mode: 'fast', target: 4 }, { mode: 'manual' }, { mode: 'manual', target: '4' }])(
  'refuses %o as a preference',
  (value) => {
    expect(() => decodeSpeedPreference(value)).toThrow('Invalid playback preference.')
  },
)
