/*
 * Turns a speed preference into the rate at which one clip plays. A manual preference passes on
 * the rate chosen for the clip; a uniform one divides the target by the clip's own speech rate.
 * Rates and targets are held within SPEED_LIMITS on the way, and stored preferences are decoded
 * under the same limits.
 */
import { isRecord } from '@/lib/valueChecks'

/** "manual" plays every clip as chosen for it, "uniform" brings all speakers to one speed. */
export type SpeedPreference = {
  mode: 'manual' | 'uniform'
  /** Beats in a second. */
  target: number
}

export type SpeedResolution = {
  rate: number
  /** "limited": the target is out of reach. "unavailable": nobody knows how fast the clip speaks. */
  status: 'manual' | 'uniform' | 'limited' | 'unavailable'
}

export const DEFAULT_SPEED: SpeedPreference = Object.freeze({ mode: 'manual', target: 4 })

export const SPEED_LIMITS = Object.freeze({
  minRate: 0.5,
  maxRate: 2,
  rateStep: 0.05,
  minTarget: 2,
  maxTarget: 8,
  targetStep: 0.1,
})
const { minRate, maxRate, minTarget, maxTarget } = SPEED_LIMITS

export function resolveSpeed(
  { mode, target }: SpeedPreference,
  manualRate: number,
  speechRate: number | null,
): SpeedResolution {
  if (mode === 'manual') return { rate: boundRate(manualRate), status: 'manual' }
  // Without a positive, finite speech rate there is nothing to divide by, so the clip plays at its
  // normal rate.
  if (speechRate === null || !Number.isFinite(speechRate) || speechRate <= 0) {
    return { rate: 1, status: 'unavailable' }
  }
  const ratio = target / speechRate
  // Tested before rounding, with both limits included: 4 / 8 = 0.5 is in reach, 4 / 10 = 0.4 is
  // not and plays at 0.5.
  const isInReach = minRate <= ratio && ratio <= maxRate
  return { rate: boundRate(ratio), status: isInReach ? 'uniform' : 'limited' }
}

export function boundRate(rate: number): number {
  // Math.min and Math.max would let NaN through, so any value that isn't finite becomes 1 first.
  const bounded = Number.isFinite(rate) ? Math.min(maxRate, Math.max(minRate, rate)) : 1
  return Math.round(bounded * 100) / 100
}

export function boundTarget(target: number): number {
  const bounded = Number.isFinite(target)
    ? Math.min(maxTarget, Math.max(minTarget, target))
    : DEFAULT_SPEED.target
  return Math.round(bounded * 10) / 10
}

export function decodeSpeedPreference(value: unknown): SpeedPreference {
  if (isRecord(value)) {
    const { mode, target } = value
    // Number.isFinite doesn't convert strings, so "4" is refused and the cast below holds. A
    // finite target out of range is bounded, not refused: 1 becomes 2.
    if ((mode === 'manual' || mode === 'uniform') && Number.isFinite(target)) {
      return { mode, target: boundTarget(target as number) }
    }
  }
  throw new Error('Invalid playback preference.')
}
