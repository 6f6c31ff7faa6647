import { formatDate } from '@/i18n/translator'
import type { LearningDay } from '@/learning/progress/learningDay'

/** A learning day is a date of the calendar: the device's time zone must not turn it into another. */
export const formatDay = (day: LearningDay, options: Intl.DateTimeFormatOptions): string =>
  formatDate(Date.parse(`${day}T12:00:00Z`), { ...options, timeZone: 'UTC' })

export const narrowWeekday = (day: LearningDay) => formatDay(day, { weekday: 'narrow' })

export const dayOfMonth = (day: LearningDay): number => Number(day.slice(-2))
