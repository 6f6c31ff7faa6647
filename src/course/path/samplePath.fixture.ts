import type {
  CourseDirectory,
  CourseLevel,
  PathNode,
  PathSection,
} from '@/course/model/courseDirectory'
import { courseOutlinePath, pathSessions } from '@/course/model/courseOutline'
import type { PathStage } from '@/course/model/coursePathPosition'
import type { LearningPathPatternProps } from './LearningPathPatternProps'
import { courseStageGroups } from './model/courseStageGroups'
import { pathNodeStates } from './model/pathNodeStates'
import { shownPath } from './model/shownPath'

export const sampleNode = (id: string, more: Partial<PathNode> = {}): PathNode => ({
  id,
  title: id,
  kind: 'practice',
  ...more,
})

export const sampleUnit = (id: string, nodes: readonly PathNode[], title = id): PathSection => ({
  id,
  title,
  kind: 'unit',
  nodes,
})

const lessonsOf = (sections: readonly PathSection[]) =>
  sections.flatMap(({ nodes }) => nodes).flatMap((node) => pathSessions(node))

export function sampleLevel(
  id: string,
  sections: readonly PathSection[],
  more: Partial<CourseLevel> = {},
): CourseLevel {
  return { id, title: id, courseCount: lessonsOf(sections).length, sections, ...more }
}

export type SampleLearner = {
  levels: readonly CourseLevel[]
  done?: readonly string[]
  skipped?: readonly string[]
  unpublished?: readonly string[]
  /** A level's id. */
  picked?: string
}

/** What the course provider would hold: one course, "course", of these levels. */
export function sampleCourses({
  levels,
  done = [],
  skipped = [],
  unpublished = [],
}: SampleLearner) {
  const directory: CourseDirectory = {
    schemaVersion: 1,
    courses: [{ id: 'course', title: 'Japanese', levels }],
  }
  const lessons = lessonsOf(levels.flatMap(({ sections }) => sections))
    .filter(({ lessonId }) => !unpublished.includes(lessonId))
    .map(({ lessonId }) => ({ id: lessonId, title: `Lesson ${lessonId}`, revision: 1, cards: [] }))
  return {
    catalog: { directory, lessons },
    progress: { attempts: {}, completedLessons: done, lastLessonId: done.at(-1) ?? null },
    pathNavigation: { lastJump: null, skippedLessonIds: skipped },
    startingPoint: null,
  }
}

export function samplePath(learner: SampleLearner) {
  const { catalog, progress, pathNavigation: navigation } = sampleCourses(learner)
  const picked: PathStage | null = learner.picked
    ? { courseId: 'course', levelId: learner.picked }
    : null
  const outline = courseOutlinePath(catalog.directory)
  return shownPath({
    outline,
    lessons: catalog.lessons,
    progress,
    navigation,
    picked,
    startingPoint: null,
  })
}

const nothing = () => {}

export function samplePatternProps(learner: SampleLearner): LearningPathPatternProps {
  const path = samplePath(learner)
  return {
    directory: path.outline.directory,
    stages: courseStageGroups(path, { startingPoint: null, confirmed: new Set() }),
    nodeStates: pathNodeStates(path),
    courseId: path.courseId,
    levelId: path.levelId,
    focusNodeId: path.focusNodeId,
    selectedNodeId: null,
    ready: true,
    loading: false,
    selecting: false,
    onRetry: nothing,
    onSelecting: nothing,
    onSelection: nothing,
    onCancelJump: nothing,
    onConfirmJump: nothing,
    onChart: nothing,
    onNode: nothing,
    onStart: nothing,
    onChooseLesson: nothing,
    onGuide: nothing,
  }
}
