export type Clock = ReturnType<typeof createClock>

/**
 * The time by which words fall due, days end and grants expire. Logins keep to the real time, so
 * that a test can go to tomorrow without being signed out.
 */
export function createClock() {
  let offsetMs = 0
  return {
    now: () => Date.now() + offsetMs,
    advance(ms: number): void {
      offsetMs += ms
    },
    /** It goes on running from there. */
    set(instant: number | string): void {
      offsetMs = new Date(instant).getTime() - Date.now()
    },
    reset(): void {
      offsetMs = 0
    },
  }
}
