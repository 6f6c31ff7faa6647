import type { PathSection } from '@/course/model/courseDirectory'
import { courseStages, type CourseStageEntry } from '@/course/model/courseOutline'
import type { PathStage } from '@/course/model/coursePathPosition'
import { courseStageArtwork } from '../artwork/courseArtwork'
import { sessionSlots, type ShownPath } from './shownPath'

export type CourseStage = CourseStageEntry & {
  completedCount: number
  /** Japanese from the first lesson that is still to do. */
  example?: string
  chapters: readonly Pick<PathSection, 'id' | 'title'>[]
  artwork?: number
  /** Going there is a leap, which the learner is asked about first. */
  requiresConfirmation: boolean
}

export type CourseStageGroup = { id: string; title: string; levels: readonly CourseStage[] }

/** So many stages at the start of a course are open to everybody. */
const FREE_STAGES = 2

export const stageKey = ({ courseId, levelId }: PathStage) => `${courseId}/${levelId}`

export function courseStageGroups(
  path: ShownPath,
  learner: { startingPoint: PathStage | null; confirmed: ReadonlySet<string> },
): CourseStageGroup[] {
  const { outline, completed } = path
  const { startingPoint, confirmed } = learner
  const entered = new Set([...confirmed, stageKey(path), startingPoint && stageKey(startingPoint)])
  return courseStages(outline.directory).map((course, courseIndex) => ({
    ...course,
    levels: course.levels.map((level, index) => {
      const chapters = outline.directory.courses[courseIndex]?.levels[index]?.sections ?? []
      const slots = sessionSlots(chapters, outline)
      const open = slots.filter(({ lessonId }) => !completed.has(lessonId))
      const completedCount = Math.min(level.courseCount, slots.length - open.length)
      const isUntouched = slots.length > 0 && completedCount === 0
      const isEntered = entered.has(stageKey({ courseId: course.id, levelId: level.id }))
      return {
        ...level,
        completedCount,
        example: open[0]?.subtitle || undefined,
        chapters,
        artwork: courseStageArtwork(level.artworkId),
        requiresConfirmation: index >= FREE_STAGES && isUntouched && !isEntered,
      }
    }),
  }))
}

export const isStageComplete = ({ courseCount, completedCount }: CourseStage): boolean =>
  courseCount > 0 && completedCount >= courseCount

/** A stage, and the one after it in the same course. */
export function findStage(
  stages: readonly CourseStageGroup[],
  { courseId, levelId }: PathStage,
): { stage?: CourseStage; nextStage?: CourseStage } {
  const levels = stages.find(({ id }) => id === courseId)?.levels ?? []
  const index = levels.findIndex(({ id }) => id === levelId)
  return index < 0 ? {} : { stage: levels[index], nextStage: levels[index + 1] }
}
