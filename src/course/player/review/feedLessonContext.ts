/*
 * Finds the section that holds a lesson by flattening the directory's courses, levels and sections
 * into one list, and labels the lesson with it.
 */
import type { CourseDirectory } from '@/course/model/courseDirectory'
import { shortLabel } from '@/feed/cards/capsule/shortLabel'
import type { FeedLessonContext } from '@/feed/cards/FeedTaskCapsule'
import { t } from '@/i18n/translator'

/** Where in the course a lesson stands. */
export function feedLessonContext(
  { courses }: CourseDirectory,
  lesson: { id: string; title: string },
  totalWords: number,
): FeedLessonContext {
  // `findIndex` gives -1 where the lesson is absent, so `lessonNumber` is 0 there; a lesson that
  // is third in its section gets 3.
  const places = courses.flatMap((course) =>
    course.levels.flatMap((level) =>
      level.sections.map((section) => ({
        courseTitle: course.title,
        stageTitle: level.title,
        unitTitle: section.title,
        lessonNumber: section.nodes.findIndex(({ lessonId }) => lessonId === lesson.id) + 1,
      })),
    ),
  )
  const nowhere = { courseTitle: t('课程'), stageTitle: '', unitTitle: '', lessonNumber: 1 }
  // If several sections hold the lesson, the last one wins.
  return {
    ...(places.findLast(({ lessonNumber }) => lessonNumber > 0) ?? nowhere),
    lessonTitle: lesson.title,
    shortTag: shortLabel(lesson.title),
    totalWords,
  }
}
