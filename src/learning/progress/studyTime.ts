/*
 * Turns listening entries and lesson records into totals for today, this week and all lessons.
 * Each record first becomes a day with a duration, or is dropped; the seven days are then filled
 * from both sources, and the sums for today and the week are taken from those days.
 */
import type { CourseRecord } from './courseRecords'
import {
  learningDay,
  learningDayEnd,
  shiftDay,
  startOfWeek,
  type Instant,
  type LearningDay,
} from './learningDay'

export type ListeningEntry = { day: LearningDay; ms: number }

export type StudyTimeDay = { day: LearningDay; ms: number; courseMs: number; videoMs: number }

export type StudyTimeSummary = {
  today: LearningDay
  todayMs: number
  weekMs: number
  /** The time spent in all finished lessons. */
  courseMs: number
  /** This week, from Sunday to Saturday. */
  days: readonly StudyTimeDay[]
  /** The totals since the learner began. Null when the server doesn't say. */
  videoMs: number | null
  totalMs: number | null
  /**
   * The end of the current learning day in epoch milliseconds, after which `today` is out of date.
   */
  nextRefreshAt: number
}

export function summarizeStudyTime(
  listening: readonly ListeningEntry[],
  records: readonly CourseRecord[],
  timeZone: string,
  now: Instant,
): Omit<StudyTimeSummary, 'videoMs' | 'totalMs'> {
  const today = learningDay(now, timeZone)
  const lessons = records.flatMap((record) => lessonTime(record, timeZone, now) ?? [])
  const days = Array.from({ length: 7 }, (_, weekday): StudyTimeDay => {
    const day = shiftDay(startOfWeek(today), weekday)
    // Days of this week after today stay at 0, even if entries exist for them.
    const isOfDay = (entry: ListeningEntry) => entry.day === day && day <= today
    const courseMs = total(lessons.filter(isOfDay))
    const videoMs = total(listening.filter(isOfDay))
    return { day, ms: courseMs + videoMs, courseMs, videoMs }
  })
  return {
    today,
    todayMs: total(days.filter(({ day }) => day === today)),
    weekMs: total(days),
    courseMs: total(lessons),
    days,
    nextRefreshAt: learningDayEnd(timeZone, now),
  }
}

function lessonTime({ attempt, completedAt, updatedAt }: CourseRecord, zone: string, now: Instant) {
  const ms = attempt?.studyMs ?? 0
  const updated = Date.parse(updatedAt)
  // The last update decides the day, with the completion as fallback. If neither can be read, the
  // moment is NaN, the comparison below is false, and the lesson is dropped.
  const moment = Number.isNaN(updated) ? Date.parse(completedAt) : updated
  const counts = completedAt && Number.isFinite(ms) && ms > 0 && moment <= new Date(now).getTime()
  return counts ? { day: learningDay(moment, zone), ms } : null
}

const total = (entries: readonly { ms: number }[]) => entries.reduce((sum, { ms }) => sum + ms, 0)
