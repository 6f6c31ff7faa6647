/*
 * Checks a directory and its lessons together, down to the single card, and stops at the first
 * rule that is broken. Lessons are checked before the directory, because the directory is checked
 * against their ids.
 */
import { isFilled, isRecord } from '@/lib/valueChecks'
import { assertRenderableCard } from './assertRenderableCard'
import { catalogRule, distinctRule, isNamed, isRevision } from './catalogRule'
import { parseCourseDirectory } from './courseDirectory'
import type { CourseEnvelope } from './courseEnvelope'
import type { CourseCatalog } from './courseRelease'

/** Checks a whole course with all its cards, as those who publish it have it. */
export function parseCourseCatalog(directory: unknown, content: unknown): CourseCatalog {
  catalogRule(isRecord(directory) && directory.schemaVersion === 1, 'directory schema version')
  catalogRule(isRecord(content) && content.schemaVersion === 1, 'content schema version')
  // Both lists are confirmed here, before anything reads their entries.
  catalogRule(
    Array.isArray(content.lessons) && Array.isArray(directory.courses),
    'courses and lessons',
  )
  const lessons = parseCourseLessons(content.lessons)
  return {
    directory: parseCourseDirectory(
      directory,
      lessons.map(({ id }) => id),
    ),
    lessons,
  }
}

/**
 * Returns the same array, not a copy, once each lesson has passed.
 */
export function parseCourseLessons(lessons: unknown): CourseEnvelope[] {
  catalogRule(Array.isArray(lessons), 'lessons')
  for (const lesson of lessons) assertLesson(lesson)
  distinctRule(lessons, 'lesson ID')
  return lessons
}

function assertLesson(lesson: unknown): void {
  // This comes first, since the fields are read from the lesson right after it.
  catalogRule(isNamed(lesson), 'lesson identity')
  const { artworkId, revision, cards } = lesson
  catalogRule(artworkId === undefined || isFilled(artworkId), 'lesson artwork identity')
  catalogRule(isRevision(revision), 'lesson revision')
  catalogRule(Array.isArray(cards) && cards.length > 0, 'lesson cards')
  for (const card of cards) {
    catalogRule(isNamed(card), 'card identity')
    assertRenderableCard(card)
  }
  // Card ids are compared within one lesson; the same id in two lessons is not looked for here.
  distinctRule(cards, 'card ID')
}
