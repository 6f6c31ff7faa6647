/*
 * Finds the node at which a learner goes on. The outline is flattened into slots, one for each
 * lesson in path order, and the search compares indexes in that list. A jump is weighed first,
 * then the lesson completed last, then the furthest completed one, and a chosen starting point
 * matters only when nothing in the list is done. If there are no slots, the position names a stage
 * but no node.
 */
import { pathSessions, type CourseOutline } from './courseOutline'
import type { CourseProgress } from './courseProgress'
import { EMPTY_PATH_NAVIGATION, type PathNavigation } from './pathNavigation'

/** A level of a course. */
export type PathStage = { courseId: string; levelId: string }
export type PathPosition = PathStage & { nodeId: string | null }
/**
 * A node with several lessons has several slots, which share its `nodeId`.
 */
export type PathSlot = PathStage & { nodeId: string; lessonId: string }

type Progress = Pick<CourseProgress, 'completedLessons' | 'lastLessonId'>

/** Where the learner goes on: within `filter` when they picked a stage, else anywhere on the path. */
export function coursePathPosition(
  outline: CourseOutline,
  progress: Progress,
  filter?: PathStage | null,
  startingPoint?: PathStage | null,
  navigation: PathNavigation = EMPTY_PATH_NAVIGATION,
): PathPosition {
  const slots = pathSlots(outline, filter)
  // A picked stage overrules the starting point, as the slots are already limited to it.
  const found = findSlot(slots, { progress, navigation, start: filter ? null : startingPoint })
  if (found) return { courseId: found.courseId, levelId: found.levelId, nodeId: found.nodeId }
  // Reached only with an empty list: the picked stage is kept, else the first level is named, with
  // empty strings where there is none.
  const [course] = outline.directory.courses
  return {
    courseId: filter?.courseId ?? course?.id ?? '',
    levelId: filter?.levelId ?? course?.levels[0]?.id ?? '',
    nodeId: null,
  }
}

/** Every lesson in the order of the path, or those of one stage. */
export function pathSlots(
  { directory, sessionsByNodeId }: CourseOutline,
  stage?: PathStage | null,
): PathSlot[] {
  const slots = directory.courses.flatMap(({ id: courseId, levels }) =>
    levels.flatMap(({ id: levelId, sections }) =>
      sections
        .flatMap(({ nodes }) => nodes)
        .flatMap((node) =>
          pathSessions(node, sessionsByNodeId).map(({ lessonId }) => ({
            courseId,
            levelId,
            nodeId: node.id,
            lessonId,
          })),
        ),
    ),
  )
  return stage ? slots.filter((slot) => inStage(slot, stage)) : slots
}

type Walker = {
  progress: Progress
  navigation: PathNavigation
  start: PathStage | null | undefined
}

function findSlot(slots: readonly PathSlot[], { progress, navigation, start }: Walker) {
  const { lastLessonId } = progress
  const { lastJump } = navigation
  const completed = new Set(progress.completedLessons)
  const skipped = new Set(navigation.skippedLessonIds)
  // A lesson that is done counts too: whoever repeats one goes on with the one after it.
  const nextAfter = (index: number) =>
    slots.slice(index + 1).find(({ lessonId }) => !skipped.has(lessonId))

  // A lesson that is not in the list gives index -1, and reading that index gives undefined. So
  // `last` and `jump` are missing when their lessons lie outside a picked stage.
  const lastIndex = slots.findLastIndex(({ lessonId }) => lessonId === lastLessonId)
  const jumpIndex = slots.findIndex(({ lessonId }) => lessonId === lastJump?.lessonId)
  const [last, jump] = [slots[lastIndex], slots[jumpIndex]]
  // The jump leads while nothing newer was completed, after a skipped lesson was made up for, or
  // while the last lesson lies before the target in the same stage.
  const followsJump =
    jump &&
    (!last ||
      last.lessonId === lastJump?.previousCompletion ||
      skipped.has(last.lessonId) ||
      (lastIndex < jumpIndex && inStage(last, jump)))
  if (followsJump) {
    const isOpen = ({ lessonId }: PathSlot) => !skipped.has(lessonId) && !completed.has(lessonId)
    // When all from the target on is done or skipped, the target itself is the answer.
    return slots.slice(jumpIndex).find(isOpen) ?? jump
  }
  if (last) return nextAfter(lastIndex) ?? last

  // With nothing completed the index is -1, so `nextAfter` starts at the very first slot.
  const completedIndex = slots.findLastIndex(({ lessonId }) => completed.has(lessonId))
  const first = start && completedIndex < 0 ? slots.find((slot) => inStage(slot, start)) : undefined
  return first ?? nextAfter(completedIndex) ?? slots.at(-1)
}

const inStage = (slot: PathStage, { courseId, levelId }: PathStage) =>
  slot.courseId === courseId && slot.levelId === levelId
