/*
 * Joins the course's state with what the learner has opened or picked on the screen, and returns
 * the props of the path, its chart and its guide. The screen's own state lives in one reducer, and
 * the path, the stages and the node states are derived from it and the course. Every way to open a
 * lesson goes through one inner function, which turns guests away, and `onEnter` follows only once
 * the opening has succeeded. A jump over lessons takes two steps: choosing stores the target, and
 * confirming opens it with the lessons it skips.
 */
import { useEffect, useMemo, useReducer, useSyncExternalStore } from 'react'
import type { CoursesState } from '@/course/content/useCoursesState'
import { courseOutlinePath } from '@/course/model/courseOutline'
import type { PathStage } from '@/course/model/coursePathPosition'
import { deviceEnvironment, subscribeDeviceEnvironment } from '@/lib/device/deviceEnvironment'
import { useCourseSoundCue } from '@/ui/useCourseSoundCue'
import { useStableActions } from '@/ui/useStableActions'
import type { LearningPathPatternProps } from './LearningPathPatternProps'
import { courseStageGroups, stageKey } from './model/courseStageGroups'
import { lessonChoiceOutcome } from './model/lessonChoiceOutcome'
import { pathNodeStates, startLessonOf } from './model/pathNodeStates'
import { nodeOfLesson, shownPath } from './model/shownPath'
import { useLessonPreparation } from './useLessonPreparation'

export type PathHost = {
  /** The path's tab is on the screen, and no other page lies over it. */
  active?: boolean
  /** A lesson that the learner chose is open. */
  onEnter: () => void
  /** For a guest: called in place of opening a lesson. */
  onRequireAccount?: () => void
}

export type PathCourses = Pick<
  CoursesState,
  | 'catalog'
  | 'progress'
  | 'pathNavigation'
  | 'startingPoint'
  | 'ready'
  | 'pathNavigationReady'
  | 'pathJumpAvailable'
  | 'loadError'
  | 'pathNavigationError'
  | 'retryLoad'
  | 'refreshCatalog'
  | 'refreshProgress'
  | 'loadingLesson'
  | 'entryPhase'
  | 'requestedLessonId'
  | 'lessonLoadError'
  | 'openLesson'
  | 'retryLesson'
  | 'preloadLesson'
>

type PathScreenState = {
  /**
   * Null until the learner picks a stage.
   */
  picked: PathStage | null
  /** The keys of all stages that were picked: none of them asks for a confirmation again. */
  confirmed: ReadonlySet<string>
  selecting: boolean
  selectedNodeId: string | null
  /** The lesson of a jump that waits for its confirmation. */
  jumpTarget: string | null
  chartOpen: boolean
  guide: { sectionId: string; nodeId?: string } | null
}

const UNTOUCHED: PathScreenState = {
  picked: null,
  confirmed: new Set(),
  selecting: false,
  selectedNodeId: null,
  jumpTarget: null,
  chartOpen: false,
  guide: null,
}

/**
 * Merges one level deep and returns a new object each time, so `guide` is replaced as a whole, and
 * even an update that changes nothing renders again.
 */
const changed = (state: PathScreenState, change: Partial<PathScreenState>) => ({
  ...state,
  ...change,
})
const isOffline = () => deviceEnvironment().connected === false

/** What the path shows of the course, and all that the learner can do on it. */
export function useLearningPath(courses: PathCourses, host: PathHost) {
  const { active = true, onEnter, onRequireAccount } = host
  const [screen, update] = useReducer(changed, UNTOUCHED)
  const { selecting, selectedNodeId, jumpTarget, chartOpen, guide } = screen
  // Updates while rendering, so that a left tab never shows its popover for a frame. The condition
  // must turn false through the update itself, or React would render without end. The chart is not
  // reset here and stays open.
  if (!active && (selectedNodeId || jumpTarget || guide)) {
    update({ selectedNodeId: null, jumpTarget: null, guide: null })
  }

  const { path, nodeStates, stages } = useShownPath(courses, screen)
  const offline = useSyncExternalStore(subscribeDeviceEnvironment, isOffline)
  const positionReady = courses.ready && courses.pathNavigationReady
  const busy = courses.loadingLesson || Boolean(courses.entryPhase)
  const ready = positionReady && !busy
  // A guide whose section isn't on the shown path counts as closed, and then doesn't cover the
  // path either.
  const guideSection = path.sections.find(({ id }) => id === guide?.sectionId)
  const covered = chartOpen || guideSection !== undefined
  // Judged again at each render against the current path, so a stored target stops being a jump as
  // soon as progress makes it a direct choice.
  const choice = jumpTarget ? lessonChoiceOutcome(path, jumpTarget) : undefined
  const jump = choice?.kind === 'jump' ? choice : undefined
  const playCue = useCourseSoundCue(active && !covered && !selecting && !jump)

  const next = path.current && path.published.get(path.current.lessonId)
  // Leaves out `active` and `busy` on purpose of continuity: switching tabs or opening a lesson
  // doesn't abort a preparation that is under way.
  const prepares = positionReady && !covered && !onRequireAccount
  useLessonPreparation(prepares ? next?.id : undefined, courses.preloadLesson)

  const { refreshProgress, refreshCatalog } = courses
  // Runs on mounting and whenever the tab becomes active again. The two functions must keep their
  // identity between renders, or each render would refresh anew.
  useEffect(() => {
    if (!active) return
    refreshProgress()
    refreshCatalog()
  }, [active, refreshProgress, refreshCatalog])

  /** When it fails the node stays selected, so that its popover comes back with the error. */
  async function enterWhenOpen(opening: Promise<boolean> | false): Promise<void> {
    if (!(await opening)) return
    update({ selectedNodeId: null })
    enter()
  }

  function openLesson(lessonId: string, skippedLessonIds?: readonly string[]): void {
    if (!ready || !path.published.has(lessonId)) return
    if (onRequireAccount) {
      update({ selectedNodeId: null })
      return onRequireAccount()
    }
    // Only a jump selects its node here, because choosing the target cleared the selection.
    // Without it a failed jump would have no popover to show its error in.
    if (skippedLessonIds) update({ selectedNodeId: nodeOfLesson(path, lessonId) })
    void enterWhenOpen(courses.openLesson(lessonId, skippedLessonIds))
  }

  // The first four are held back because the rest is spread into the pattern's props.
  const { enter, retry, closeChart, closeGuide, ...actions } = useStableActions({
    enter: onEnter,
    retry: (): void => void enterWhenOpen(courses.retryLesson()),
    closeChart: () => update({ chartOpen: false }),
    closeGuide: () => update({ guide: null }),
    onNode(nodeId: string | null) {
      if (!busy && nodeId !== selectedNodeId) update({ selectedNodeId: nodeId })
    },
    onStart(nodeId: string) {
      const lessonId = startLessonOf(path, nodeId)
      if (lessonId) openLesson(lessonId)
    },
    onChooseLesson(lessonId: string) {
      const { kind } = lessonChoiceOutcome(path, lessonId)
      if (!active || !ready || kind === 'ignored') return
      // A guest skips the confirmation, since `openLesson` will ask for an account instead of
      // opening anything.
      if (kind === 'direct' || onRequireAccount) openLesson(lessonId)
      else if (courses.pathJumpAvailable) update({ selectedNodeId: null, jumpTarget: lessonId })
    },
    onConfirmJump() {
      // `jumpTarget` and `jump` are constants of the render, so clearing the state first doesn't
      // lose them. `jump` is undefined if progress has overtaken the target, and then nothing
      // opens.
      update({ jumpTarget: null })
      if (jumpTarget && jump && courses.pathJumpAvailable)
        openLesson(jumpTarget, jump.skippedLessonIds)
    },
    onCancelJump: () => update({ jumpTarget: null }),
    onSelecting: (open: boolean) =>
      update({ selectedNodeId: null, jumpTarget: null, selecting: open }),
    onSelection(courseId: string, levelId: string) {
      const picked = { courseId, levelId }
      // Copies the set instead of adding to the old one: the memo in `useShownPath` compares by
      // identity and would miss a change in place.
      const confirmed = new Set(screen.confirmed).add(stageKey(picked))
      update({ selectedNodeId: null, picked, confirmed, selecting: false })
    },
    onGuide: (sectionId: string, nodeId?: string) =>
      update({ selectedNodeId: null, guide: { sectionId, nodeId } }),
    onChart: () => update({ selectedNodeId: null, chartOpen: true }),
    onNextNodeActivated: () => playCue('next'),
  })

  // The error is tied to the lesson requested last, and is held back while anything is still
  // opening.
  const failedId = !busy && courses.lessonLoadError ? courses.requestedLessonId : null
  // Shown only at the failed lesson's own node, so selecting another node hides the error without
  // clearing it.
  const showsError = failedId && selectedNodeId && nodeOfLesson(path, failedId) === selectedNodeId
  const pattern: LearningPathPatternProps = {
    ...actions,
    active: active && !covered,
    directory: path.outline.directory,
    stages,
    nodeStates,
    courseId: path.courseId,
    levelId: path.levelId,
    positionReady,
    offline,
    focusNodeId: path.focusNodeId,
    selecting,
    selectedNodeId: busy ? null : selectedNodeId,
    openingError: showsError ? { lessonId: failedId, offline, retry } : undefined,
    jump: jump?.prompt,
    ready,
    loading: courses.loadingLesson,
    failed: !positionReady && Boolean(courses.loadError ?? courses.pathNavigationError),
    onRetry: courses.retryLoad,
  }
  return {
    pattern,
    chart: chartOpen ? { onClose: closeChart } : undefined,
    guide: guideSection && {
      section: guideSection,
      sessionsByNodeId: path.outline.sessionsByNodeId,
      initialNodeId: guide?.nodeId,
      onClose: closeGuide,
    },
  }
}

/**
 * Takes only `picked` and `confirmed` from the screen, so opening a popover, the chart or the
 * guide reuses the path that was worked out before.
 */
function useShownPath(courses: PathCourses, { picked, confirmed }: PathScreenState) {
  const { catalog, progress, pathNavigation: navigation, startingPoint } = courses
  const { directory, lessons } = catalog
  const outline = useMemo(() => courseOutlinePath(directory), [directory])
  return useMemo(() => {
    const path = shownPath({ outline, lessons, progress, navigation, startingPoint, picked })
    const stages = courseStageGroups(path, { startingPoint, confirmed })
    return { path, stages, nodeStates: pathNodeStates(path) }
  }, [outline, lessons, progress, navigation, startingPoint, picked, confirmed])
}
