/**
 * Shared motion values: durations in milliseconds, and the spring that ends the ring's pops.
 */
export const FEED_MODE_MOTION = {
  progressMs: 620,
  numberMs: 430,
  spring: { damping: 15, stiffness: 210, mass: 0.7 },
} as const
