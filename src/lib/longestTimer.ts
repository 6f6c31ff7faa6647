/** Timers count in 32 bits, and one set for longer would fire at once. */
export const LONGEST_TIMER_MS = 2 ** 31 - 1
