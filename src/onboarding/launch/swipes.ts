/*
 * Reads a pan in three steps: which axis it follows, whether its release changes the card, and how
 * long the rest of that move lasts.
 */
import type { Pan } from '@/onboarding/shared/usePan'
import type { LaunchGeometry } from './launchGeometry'
import type { Axis, Direction } from './launchPosition'

export const AXIS_AFTER = 8
const SWIPE_DISTANCE = { horizontal: 36, vertical: 40 }
const SWIPE_SPEED = 0.35
const MOST_CARRIED = 0.92
const TRANSITION_MS = { horizontal: 420, vertical: 480 }
const SHORTEST_TRANSITION_MS = 150

export function axisOf({ dx, dy }: Pick<Pan, 'dx' | 'dy'>): Axis | undefined {
  if (Math.max(Math.abs(dx), Math.abs(dy)) < AXIS_AFTER) return undefined
  // A perfect diagonal counts as horizontal.
  return Math.abs(dx) >= Math.abs(dy) ? 'horizontal' : 'vertical'
}

/**
 * Undefined for a release that snaps back. `carried` is the share of the way that the finger moved.
 */
export function swipeOf(
  axis: Axis,
  { dx, dy, vx, vy }: Omit<Pan, 'durationMs'>,
  { cardWidth, sweepY }: LaunchGeometry,
): { dir: Direction; carried: number } | undefined {
  const [offset, speed, way] = axis === 'horizontal' ? [dx, vx, cardWidth] : [dy, vy, sweepY]
  // Distance or speed alone is enough: 20 points sideways at a speed of 0.5 is a swipe.
  if (Math.abs(offset) <= SWIPE_DISTANCE[axis] && Math.abs(speed) <= SWIPE_SPEED) return undefined
  return { dir: offset < 0 ? 1 : -1, carried: Math.min(MOST_CARRIED, Math.abs(offset) / way) }
}

/**
 * Less way left takes less time: half carried sideways gives 420 * 0.65 = 273 ms.
 */
export const transitionMs = (axis: Axis, carried: number) =>
  Math.max(SHORTEST_TRANSITION_MS, Math.round(TRANSITION_MS[axis] * (1 - 0.7 * carried)))
