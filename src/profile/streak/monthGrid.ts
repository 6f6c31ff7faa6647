import { shiftDay, startOfWeek, weekFrom, type LearningDay } from '@/learning/progress/learningDay'
import type { StreakProjection } from '@/learning/progress/projectStreak'
import { formatDay } from '../formatDay'

/** "2026-01". Text order is calendar order. */
export type Month = string

/** A "carried" day belongs to the month before, and is shown only because it is lit. */
export type DayMark = 'today-lit' | 'today' | 'lit' | 'carried' | 'missed' | 'future' | 'blank'

export type MonthCell = {
  day: LearningDay
  mark: DayMark
  /** The band of a run reaches to this neighbour. */
  joinsLeft: boolean
  joinsRight: boolean
}

export const monthOf = (day: LearningDay): Month => day.slice(0, 7)

export function shiftMonth(month: Month, months: number): Month {
  const first = new Date(`${month}-01T12:00:00Z`)
  first.setUTCMonth(first.getUTCMonth() + months)
  return monthOf(first.toISOString())
}

/** Chinese dates come without the blanks that our texts put around digits. */
export const monthTitle = (month: Month): string =>
  formatDay(`${month}-01`, { year: 'numeric', month: 'long' })
    .replace(/(\d)([年月])/g, '$1 $2')
    .replace(/年(\d)/, '年 $1')

/** The weeks of a month, each from Sunday to Saturday. */
export function monthGrid(month: Month, streak: StreakProjection): MonthCell[][] {
  const reached = new Set(streak.days)
  const isLit = (day?: LearningDay) =>
    day !== undefined && monthOf(day) <= month && reached.has(day)
  const markOf = (day: LearningDay): DayMark => {
    if (monthOf(day) !== month) return isLit(day) ? 'carried' : 'blank'
    if (day === streak.today) return isLit(day) ? 'today-lit' : 'today'
    if (isLit(day)) return 'lit'
    return day > streak.today ? 'future' : 'missed'
  }

  const rows: MonthCell[][] = []
  let sunday = startOfWeek(`${month}-01`)
  for (; monthOf(sunday) <= month; sunday = shiftDay(sunday, 7)) {
    rows.push(
      weekFrom(sunday).map((day, column, week) => ({
        day,
        mark: markOf(day),
        joinsLeft: isLit(day) && isLit(week[column - 1]),
        joinsRight: isLit(day) && isLit(week[column + 1]),
      })),
    )
  }
  return rows
}
