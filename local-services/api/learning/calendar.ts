import {
  type LearningDay,
  learningDay,
  learningDayBounds,
} from '../../../src/learning/progress/learningDay.ts'

/** Time zones differ from each other by multiples of this. */
const QUARTER_HOUR_MS = 15 * 60_000

export type Calendar = ReturnType<typeof createCalendar>

/** The learning days of one time zone, by the same rule as on the devices. Times are ISO texts. */
export function createCalendar(timeZone: string, now: number) {
  const [todayBegins, todayEnds] = learningDayBounds(timeZone, now)
  const days = new Map<number, LearningDay>()
  const beginnings = new Map<LearningDay, string>()

  // A history has many thousand times, and asking the time zone about one is slow.
  function dayOf(time: string): LearningDay {
    const quarter = Math.floor(Date.parse(time) / QUARTER_HOUR_MS)
    const day = days.get(quarter) ?? learningDay(time, timeZone)
    days.set(quarter, day)
    return day
  }

  return {
    timeZone,
    now: new Date(now).toISOString(),
    today: learningDay(now, timeZone),
    todayBegins,
    todayEnds,
    dayOf,
    isToday: (time: string | null | undefined) => !!time && todayBegins <= time && time < todayEnds,
    beginningOfDay(time: string): string {
      const day = dayOf(time)
      const beginning = beginnings.get(day) ?? learningDayBounds(timeZone, time)[0]
      beginnings.set(day, beginning)
      return beginning
    },
  }
}
