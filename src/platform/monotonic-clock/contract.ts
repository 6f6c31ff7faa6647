/** Clocks that never jump, in milliseconds. Their zero means nothing. */
export type MonotonicClock = {
  now(): {
    /** Stands still while the device sleeps. */
    uptimeMs: number
    /** Goes on while the device sleeps. */
    elapsedMs: number
  }
}
