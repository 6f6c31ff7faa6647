import type { LearningDay } from '../../../src/learning/progress/learningDay.ts'
import type { Calendar } from '../learning/calendar.ts'
import type { CourseRecord } from '../learning/courseRecords.ts'
import type { PastEvent } from '../learning/learningEvents.ts'

/** A learning day on which something was done. The heat map is made of these. */
export type StudyDay = {
  day: LearningDay
  listeningMs: number
  lessonMs: number
  lessons: number
  recalled: Set<string | null>
}

/** The earliest first. */
export function studyDays(
  events: readonly PastEvent[],
  lessons: readonly CourseRecord[],
  calendar: Calendar,
): StudyDay[] {
  const days = new Map<LearningDay, StudyDay>()
  const dayOf = (at: string): StudyDay => {
    const day = calendar.dayOf(at)
    if (!days.has(day)) {
      days.set(day, { day, listeningMs: 0, lessonMs: 0, lessons: 0, recalled: new Set() })
    }
    return days.get(day)!
  }

  for (const event of events) {
    if (event.ms === 0) continue
    const day = dayOf(event.at)
    day.listeningMs += event.ms ?? 0
    if (isRecall(event)) day.recalled.add(event.wordId)
  }
  // A repeated lesson counts with its latest attempt, as on the devices. Its earlier days stay active.
  for (const { completedAt, attempt } of lessons) {
    const day = dayOf(completedAt)
    day.lessons += 1
    if (typeof attempt.studyMs === 'number')
      day.lessonMs += Math.max(0, Math.floor(attempt.studyMs))
  }
  return [...days.values()].sort((a, b) => a.day.localeCompare(b.day))
}

export const isRecall = ({ fact }: PastEvent) => fact.startsWith('recall')

export const sum = (numbers: readonly number[]) => numbers.reduce((total, each) => total + each, 0)
