/*
 * Pins down how a scope is read, which of two records of a lesson wins, and how progress follows
 * from the merged order.
 */
import { expect, it } from 'vitest'
import type { CourseAttempt } from '@/course/model/courseAttempt'
import { courseAccountScope, courseProgressFromRecords, mergeCourseRecords } from './courseRecords'

const UUID = '0123abcd-0000-4000-8000-0123456789ab'
const DIGITS = UUID.replaceAll('-', '')

// The accepted rows cover upper case, a missing hyphenation and a colon within the account id. The
// refused ones lack an account, have no UUID, have one digit too many, or have a hyphen in the
// wrong place.
it.each([
  [`user_1:spc_${DIGITS.toUpperCase()}`, UUID],
  [`user:1:${UUID.toUpperCase()}`, UUID],
  [`spc_${DIGITS}`, null],
  [`:spc_${DIGITS}`, null],
  ['anonymous:none', null],
  [`user_1:spc_${DIGITS}0`, null],
  [`user_1:0-${DIGITS.slice(1)}`, null],
])('reads the space of "%s"', (scope, space) => {
  expect(courseAccountScope(scope)).toBe(space)
})

const at = (hour: number) => `2024-05-01T${String(hour).padStart(2, '0')}:00:00Z`
/**
 * `completedAt` is the same everywhere, so that only `updatedAt` can decide.
 */
const record = (lessonId: string, hour: number) => ({
  lessonId,
  completedAt: at(8),
  updatedAt: at(hour),
})
const queued = (lessonId: string, hour: number) => ({ lessonId, completedAt: at(hour) })

it.each([
  { why: 'a later completion wins', server: 9, completed: 10, updatedAt: at(10) },
  { why: 'a newer record of the server stays', server: 11, completed: 10, updatedAt: at(11) },
])('$why', ({ server, completed, updatedAt }) => {
  const merged = mergeCourseRecords([record('a', server)], [queued('a', completed)])
  expect(merged).toMatchObject([{ lessonId: 'a', updatedAt }])
})

it('keeps what the server says when both are equally old', () => {
  const server = record('a', 10)
  // `toBe` asks for the very same object: on a tie the base record isn't even copied.
  expect(mergeCourseRecords([server], [queued('a', 10)])[0]).toBe(server)
})

it('derives the progress from the records, the oldest first', () => {
  const attempt = { studyMs: 5 } as CourseAttempt
  // The unreadable time sorts "d" first. "a" and "b" share hour 8 and follow by id, and "c" at
  // hour 9 is the last lesson.
  const broken = { ...record('d', 9), updatedAt: 'soon' }
  const records = mergeCourseRecords(
    [record('c', 9), { ...record('b', 8), attempt }],
    [record('a', 8), broken],
  )
  expect(courseProgressFromRecords(records)).toEqual({
    completedLessons: ['d', 'a', 'b', 'c'],
    lastLessonId: 'c',
    attempts: { b: attempt },
  })
  expect(courseProgressFromRecords([]).lastLessonId).toBeNull()
})
