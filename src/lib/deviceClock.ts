const MINUTE_MS = 60_000
const DAY_MS = 86_400_000

export type DeviceClock = {
  /** What the clock shows at an instant: the UTC fields of this date are the local ones. */
  read(instant: Date | number): Date
  /** The instant at which the clock shows this date, which is given in the same way. */
  instantOf(shown: number): number
}

/**
 * The device's clock in the time zone of this moment. A phone's own `Date` goes on with the zone that
 * the application was started in, and only `Intl` hears of a journey.
 */
export function deviceClock(): DeviceClock {
  const format = new Intl.DateTimeFormat('en-US-u-ca-gregory-nu-latn', {
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    hourCycle: 'h23', // `hour12: false` would call midnight hour 24
  })
  const offsetAt = (instant: number) => {
    const parts = format.formatToParts(instant)
    const part = (wanted: string) => Number(parts.find(({ type }) => type === wanted)?.value)
    const shown = Date.UTC(
      part('year'),
      part('month') - 1,
      part('day'),
      part('hour'),
      part('minute'),
    )
    return shown - Math.floor(instant / MINUTE_MS) * MINUTE_MS
  }
  return {
    read: (instant) => new Date(Number(instant) + offsetAt(Number(instant))),
    instantOf(shown) {
      // The clocks may be changed that day. What they skip is counted on from before the change.
      const [before, after] = [shown - offsetAt(shown - DAY_MS), shown - offsetAt(shown + DAY_MS)]
      const isShownAt = (instant: number) => instant + offsetAt(instant) === shown
      return !isShownAt(before) && isShownAt(after) ? after : before
    },
  }
}
