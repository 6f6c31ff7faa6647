import type { CourseEntryLevel } from './courseEntryLevels'

/** Levels by their ids. One that ends in "?" is offered, and has no lesson yet. */
export const entryLevels = (...ids: string[]): CourseEntryLevel[] =>
  ids.map((id) => ({
    courseId: 'course',
    levelId: id.replace('?', ''),
    title: id,
    description: id,
    alphabet: false,
    firstLessonId: id.endsWith('?') ? null : `${id}:1`,
  }))
