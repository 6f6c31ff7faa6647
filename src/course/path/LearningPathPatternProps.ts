import type { CourseDirectory } from '@/course/model/courseDirectory'
import type { CourseStageGroup } from './model/courseStageGroups'
import type { PathJumpPrompt } from './model/lessonChoiceOutcome'
import type { PathNodeStates } from './model/pathNodeStates'

/** A lesson that didn't open. */
export type PathOpeningError = { lessonId: string; offline: boolean; retry: () => void }

/** What a node can ask for. Rows are drawn again when one of these changes its identity. */
export type PathNodeActions = {
  /** Opens a node's popover, or closes the one that is open. */
  onNode: (nodeId: string | null) => void
  onStart: (nodeId: string) => void
  onChooseLesson?: (lessonId: string) => void
  onGuide?: (sectionId: string, nodeId?: string) => void
}

export type LearningPathPatternProps = PathNodeActions & {
  /** The tab is shown, and nothing lies over it. */
  active?: boolean
  /** With its rows of kana folded. */
  directory: CourseDirectory
  stages: readonly CourseStageGroup[]
  nodeStates: PathNodeStates
  courseId: string
  levelId: string
  /** It is known where the learner stands. */
  positionReady?: boolean
  offline?: boolean
  failed?: boolean
  onRetry: () => void
  focusNodeId: string | null
  selectedNodeId: string | null
  openingError?: PathOpeningError
  /** A lesson can be opened now. */
  ready: boolean
  /** A lesson is being opened. */
  loading: boolean
  /** The stage selector is open. */
  selecting: boolean
  onSelecting: (open: boolean) => void
  onSelection: (courseId: string, levelId: string) => void
  jump?: PathJumpPrompt
  onCancelJump: () => void
  onConfirmJump: () => void
  onChart: () => void
  /** Finishing a node has opened the next one, and the path has moved on to it. */
  onNextNodeActivated?: () => void
}
