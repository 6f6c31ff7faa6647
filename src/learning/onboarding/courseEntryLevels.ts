import type { CourseCatalog } from '@/course/model/courseRelease'
import { pathSessions } from '@/course/model/courseOutline'
import type { PathStage } from '@/course/model/coursePathPosition'

/** A level of the course that a new learner may be placed at. */
export type CourseEntryLevel = {
  courseId: string
  levelId: string
  title: string
  description: string
  artworkId?: string
  /** It teaches nothing but kana. */
  alphabet: boolean
  /** Null while none of its lessons is published: nobody can start there. */
  firstLessonId: string | null
}

export function courseEntryLevels({ directory, lessons }: CourseCatalog): CourseEntryLevel[] {
  const published = new Set(lessons.map(({ id }) => id))
  return directory.courses.flatMap((course) =>
    course.levels.flatMap(({ id, title, entryDescription, artworkId, sections }) => {
      if (!entryDescription) return []
      const nodes = sections.flatMap((section) => section.nodes)
      const sessions = nodes.flatMap((node) => pathSessions(node))
      return {
        courseId: course.id,
        levelId: id,
        title,
        description: entryDescription,
        artworkId,
        alphabet: nodes.length > 0 && nodes.every((node) => node.alphabet),
        firstLessonId: sessions.find(({ lessonId }) => published.has(lessonId))?.lessonId ?? null,
      }
    }),
  )
}

export const hasLessons = (level: CourseEntryLevel): boolean => level.firstLessonId !== null

export const offersLevel = (levels: readonly CourseEntryLevel[], levelId: string): boolean =>
  levels.some((level) => level.levelId === levelId)

/** The level of this id, if lessons can start there. */
export const findStartingLevel = (levels: readonly CourseEntryLevel[], levelId: string) =>
  levels.find((level) => level.levelId === levelId && hasLessons(level))

export function courseEntrySelection(
  levels: readonly CourseEntryLevel[],
  levelId: string,
): PathStage | null {
  const level = findStartingLevel(levels, levelId)
  return level ? { courseId: level.courseId, levelId } : null
}
