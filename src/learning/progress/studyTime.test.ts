/*
 * Checks the summary of study time at a fixed moment, noon UTC on Wednesday, 1 May 2024.
 */
import { expect, it } from 'vitest'
import type { CourseAttempt } from '@/course/model/courseAttempt'
import { summarizeStudyTime } from './studyTime'

const lesson = (studyMs: number, completedAt: string, updatedAt = completedAt) => ({
  lessonId: completedAt,
  attempt: { studyMs } as CourseAttempt,
  completedAt,
  updatedAt,
})

it('adds up the week from Sunday until today, and the lessons of all weeks', () => {
  const listening = ['04-27', '04-28', '05-01', '05-02'].map((day) => ({
    day: `2024-${day}`,
    ms: 1,
  }))
  // The unreadable update time falls back to the completion. The 1000 ms lie after noon and -5
  // isn't positive, so the lessons give 10 + 100 = 110.
  const lessons = [
    lesson(10, '2024-05-01T08:00:00Z', 'unreadable'),
    lesson(100, '2024-03-01T08:00:00Z'),
    lesson(1000, '2024-05-01T20:00:00Z'),
    lesson(-5, '2024-05-01T09:00:00Z'),
  ]
  const summary = summarizeStudyTime(listening, lessons, 'UTC', '2024-05-01T12:00:00Z')
  // Wednesday has 1 + 10. Listening on 27 April precedes the week, and that of 2 May lies ahead.
  expect(summary.days.map(({ ms }) => ms)).toEqual([1, 0, 0, 11, 0, 0, 0])
  expect(summary).toMatchObject({
    todayMs: 11,
    weekMs: 12,
    courseMs: 110,
    nextRefreshAt: Date.parse('2024-05-02T04:00:00Z'),
  })
})
