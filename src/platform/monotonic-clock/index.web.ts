import type { MonotonicClock } from './contract'

// A page has one such clock. Whether it counts sleep differs between browsers.
export const monotonicClock: MonotonicClock = {
  now: () => ({ uptimeMs: performance.now(), elapsedMs: performance.now() }),
}
