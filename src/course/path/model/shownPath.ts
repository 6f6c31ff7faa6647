/*
 * Works out which single level is on the screen and where the learner stands on it. `shownPath`
 * gets a position from `coursePathPosition`, resolves it to a course and a level, flattens that
 * level into slots in path order, and finds the current slot from the completed and skipped ids.
 * Lessons, completed ids and skipped ids become a map and sets, so that the helpers and the node
 * states can look them up by lesson id. The result is a snapshot: nothing here updates it, so
 * changed progress needs a new call.
 */
import type { PathSection, PathSession } from '@/course/model/courseDirectory'
import {
  currentPathSessionIndex,
  pathSessions,
  type CourseOutline,
} from '@/course/model/courseOutline'
import { coursePathPosition, type PathStage } from '@/course/model/coursePathPosition'
import type { CourseProgress } from '@/course/model/courseProgress'
import type { PathNavigation } from '@/course/model/pathNavigation'

export type PublishedLesson = { id: string; title: string; artworkId?: string }

export type PathSources = {
  outline: CourseOutline
  lessons: readonly PublishedLesson[]
  progress: Pick<CourseProgress, 'completedLessons' | 'lastLessonId'>
  navigation: PathNavigation
  startingPoint: PathStage | null
  /** The stage that the learner chose to look at. */
  picked: PathStage | null
}

export type PathSessionSlot = PathSession & { nodeId: string }

/** The one level that is on the screen, and where the learner stands on it. */
export type ShownPath = PathStage & {
  outline: CourseOutline
  sections: readonly PathSection[]
  /** Every lesson of the level, in the order of the path. */
  slots: readonly PathSessionSlot[]
  /** The first lesson that is neither done nor skipped. */
  current: PathSessionSlot | undefined
  focusNodeId: string | null
  published: ReadonlyMap<string, PublishedLesson>
  completed: ReadonlySet<string>
  skipped: ReadonlySet<string>
}

export function shownPath(sources: PathSources): ShownPath {
  const { outline, progress, navigation, picked, startingPoint } = sources
  const position = coursePathPosition(outline, progress, picked, startingPoint, navigation)
  // An id that matches nothing falls back to the first item. An empty directory leaves `course`
  // and `level` undefined, which ends in empty ids, no sections and no slots instead of an error.
  const course = withIdOrFirst(outline.directory.courses, position.courseId)
  const level = withIdOrFirst(course?.levels ?? [], position.levelId)
  const sections = level?.sections ?? []
  const slots = sessionSlots(sections, outline)
  const completed = new Set(progress.completedLessons)
  const skipped = new Set(navigation.skippedLessonIds)
  // An index outside the slots makes this undefined. `focusNodeId` then takes the node of the
  // position, so the path can still have a focus when no lesson remains.
  const current = slots[currentPathSessionIndex(slots, completed, skipped)]
  return {
    outline,
    courseId: course?.id ?? '',
    levelId: level?.id ?? '',
    sections,
    slots,
    current,
    focusNodeId: current?.nodeId ?? position.nodeId,
    published: new Map(sources.lessons.map((lesson) => [lesson.id, lesson])),
    completed,
    skipped,
  }
}

/**
 * Each slot is a copy of its session with the node's id added, because the flat list would
 * otherwise lose which node a lesson belongs to. Nodes with 2 and 3 sessions give five slots, in
 * that order.
 */
export function sessionSlots(
  sections: readonly PathSection[],
  { sessionsByNodeId }: CourseOutline,
): PathSessionSlot[] {
  return sections
    .flatMap(({ nodes }) => nodes)
    .flatMap((node) =>
      pathSessions(node, sessionsByNodeId).map((session) => ({ ...session, nodeId: node.id })),
    )
}

/**
 * One of the two marks is enough: a lesson that was skipped and later completed isn't remaining
 * either.
 */
export const isRemaining = ({ completed, skipped }: ShownPath, { lessonId }: PathSession) =>
  !completed.has(lessonId) && !skipped.has(lessonId)

/** The node of the shown level that holds a lesson. */
export const nodeOfLesson = ({ slots }: ShownPath, lessonId: string): string | null =>
  slots.find((slot) => slot.lessonId === lessonId)?.nodeId ?? null

const withIdOrFirst = <Item extends { id: string }>(items: readonly Item[], id: string) =>
  items.find((item) => item.id === id) ?? items[0]
