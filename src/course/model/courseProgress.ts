/*
 * Describes a learner's progress and supplies the empty value.
 */
import type { CourseAttempt } from './courseAttempt'

/** How far a learner has come. */
export type CourseProgress = {
  attempts: Readonly<Record<string, CourseAttempt>>
  completedLessons: readonly string[]
  lastLessonId: string | null
}

/**
 * Freezing is shallow, so the record and the list are frozen separately.
 */
export const EMPTY_COURSE_PROGRESS: CourseProgress = Object.freeze({
  attempts: Object.freeze({}),
  completedLessons: Object.freeze([]),
  lastLessonId: null,
})
