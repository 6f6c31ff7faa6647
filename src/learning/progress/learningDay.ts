/** A calendar date, "2024-05-01". Text order is calendar order. */
export type LearningDay = string
export type Instant = Date | number | string

/** Study after midnight still counts for the evening it belongs to. */
const FIRST_HOUR = 4
const HOUR_MS = 3_600_000
const FORMATTER_LIMIT = 8
const BOUNDS_LIMIT = 32
const KNOWN_DAYS_LIMIT = 5000

const formatters = new Map<string | undefined, Intl.DateTimeFormat>()
const bounds = new Map<string, LearningDayBounds>()
const knownDays = new Map<string, LearningDay>()

/** The day that an instant belongs to, by default in the zone that the device is set to. */
export function learningDay(instant: Instant, timeZone?: string): LearningDay {
  const parts = formatterOf(timeZone).formatToParts(new Date(instant))
  const read = (wanted: string) => Number(parts.find(({ type }) => type === wanted)?.value)
  const daysBack = read('hour') < FIRST_HOUR ? 1 : 0
  return new Date(Date.UTC(read('year'), read('month') - 1, read('day') - daysBack))
    .toISOString()
    .slice(0, 10)
}

/**
 * Remembers its answers, for a history that is gone through with every word: finding the day of an
 * instant takes a phone long.
 */
export function knownLearningDay(instant: string, timeZone: string): LearningDay {
  const key = `${timeZone}\0${instant}`
  return (
    knownDays.get(key) ?? remember(knownDays, KNOWN_DAYS_LIMIT, key, learningDay(instant, timeZone))
  )
}

/** The first millisecond of a day and that of the next one, as ISO texts. */
export type LearningDayBounds = readonly [start: string, end: string]

export function learningDayBounds(timeZone: string, instant: Instant): LearningDayBounds {
  const day = learningDay(instant, timeZone)
  const key = `${timeZone}\0${day}`
  const known = bounds.get(key)
  if (known) return known

  const time = new Date(instant).getTime()
  const firstInstant = (hasBegun: (at: LearningDay) => boolean) => {
    // A day has 23 to 25 hours, or loses them all where a zone crosses the date line.
    let before = time - 48 * HOUR_MS
    let after = time + 48 * HOUR_MS
    while (after - before > 1) {
      const middle = Math.floor((before + after) / 2)
      if (hasBegun(learningDay(middle, timeZone))) after = middle
      else before = middle
    }
    return new Date(after).toISOString()
  }
  const found = Object.freeze([
    firstInstant((at) => at >= day),
    firstInstant((at) => at > day),
  ] as const)
  return remember(bounds, BOUNDS_LIMIT, key, found)
}

/**
 * Tells which times lie in the learning day of an instant. A learner's history holds thousands of
 * them, and comparing with the ends of the day is far cheaper than finding the day of each.
 */
export function withinLearningDay(timeZone: string, instant: Instant): (time: number) => boolean {
  const [start, end] = learningDayBounds(timeZone, instant)
  const [first, next] = [Date.parse(start), Date.parse(end)]
  return (time) => first <= time && time < next
}

/** When the learning day of an instant is over, in milliseconds since the epoch. */
export function learningDayEnd(timeZone: string, instant: Instant): number {
  return Date.parse(learningDayBounds(timeZone, instant)[1])
}

const CLOCK_SLACK_MS = 60_000

/**
 * When to ask for the figures of the next day. The server knows that day only from its own time on, so
 * a clock that is a little ahead would bring the old day's answer, and nothing would ask again.
 */
export const nextDayAsked = ({ nextRefreshAt }: { nextRefreshAt: number }): number =>
  nextRefreshAt + CLOCK_SLACK_MS

/** Whether what the server has told at this time may belong to a day that is over. */
export function isFromEarlierDay(askedAt: number, timeZone: string): boolean {
  const nextRefreshAt = learningDayEnd(timeZone, askedAt - CLOCK_SLACK_MS)
  return nextDayAsked({ nextRefreshAt }) <= Date.now()
}

export function shiftDay(day: LearningDay, days: number): LearningDay {
  return new Date(noonOf(day).getTime() + days * 24 * HOUR_MS).toISOString().slice(0, 10)
}

/** Weeks begin on Sunday. */
export function startOfWeek(day: LearningDay): LearningDay {
  return shiftDay(day, -noonOf(day).getUTCDay())
}

/** Seven days in a row. */
export const weekFrom = (first: LearningDay): LearningDay[] =>
  Array.from({ length: 7 }, (_, offset) => shiftDay(first, offset))

/** Whether a value is a date of the calendar in the form of a learning day. */
export function isLearningDay(value: unknown): value is LearningDay {
  if (typeof value !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(value)) return false
  return !Number.isNaN(noonOf(value).getTime()) && shiftDay(value, 0) === value
}

const noonOf = (day: LearningDay) => new Date(`${day}T12:00:00Z`)

function formatterOf(timeZone: string | undefined): Intl.DateTimeFormat {
  // The device's own zone changes while its owner travels.
  const zone = timeZone ?? new Intl.DateTimeFormat().resolvedOptions().timeZone
  return formatters.get(zone) ?? remember(formatters, FORMATTER_LIMIT, zone, makeFormatter(zone))
}

/** In the device's own zone if it doesn't know the given one: a phone can be older than the name. */
function makeFormatter(timeZone: string): Intl.DateTimeFormat {
  const locale = 'en-US-u-ca-gregory-nu-latn'
  const options: Intl.DateTimeFormatOptions = {
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    hourCycle: 'h23', // `hour12: false` would call midnight hour 24
  }
  try {
    return new Intl.DateTimeFormat(locale, { ...options, timeZone })
  } catch {
    return new Intl.DateTimeFormat(locale, options)
  }
}

function remember<K, V>(cache: Map<K, V>, limit: number, key: K, value: V): V {
  if (cache.size >= limit) cache.clear()
  cache.set(key, value)
  return value
}
