/** Worked out on every frame by what moves, so none of these allocates. */

export const clamp = (value: number, least: number, most: number): number =>
  Math.min(most, Math.max(least, value))

export const clamp01 = (value: number): number => clamp(value, 0, 1)

/** `share` may lie outside 0 to 1: what overshoots goes past `to`. */
export const lerp = (from: number, to: number, share: number): number => from + (to - from) * share

/** From 0 to 1 with a gentle start and end. */
export function smoothstep(share: number): number {
  const within = clamp01(share)
  return within * within * (3 - 2 * within)
}

export const easeOutCubic = (share: number): number => 1 - (1 - clamp01(share)) ** 3
