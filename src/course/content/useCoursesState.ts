/*
 * Assembles the one object that course screens work with. The sources supply what is stored and
 * published, the lesson session holds what the learner is doing now, and the two are merged into a
 * single progress and catalog. These in turn feed the release switch, through the walker, and the
 * lesson query. The session outlives a render in session memory, so it is given the newest sources
 * after each render instead of being built again.
 */
import { useQuery } from '@tanstack/react-query'
import { useEffect, useLayoutEffect, useMemo, useSyncExternalStore } from 'react'
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import type { PathStage } from '@/course/model/coursePathPosition'
import type { CourseCatalog } from '@/course/model/courseRelease'
import { EMPTY_PATH_NAVIGATION } from '@/course/model/pathNavigation'
import { courseProgressQuery } from '@/learning/progress/courseProgressQueries'
import { useSessionState } from '@/lib/session/sessionMemory'
import { courseLessonQuery } from './courseLessonQuery'
import { courseReleaseQuery } from './courseReleaseQuery'
import { LessonSession, mergedProgress, type LessonSessionInputs } from './LessonSession'
import { prepareLessonAhead } from './prepareLessonAhead'
import { useCourseCompletionState } from './useCourseCompletionState'
import { useCourseEntryTransition } from './useCourseEntryTransition'
import { useCourseRelease } from './useCourseRelease'
import { useCourseSources, type CourseSources } from './useCourseSources'

export type CoursesState = ReturnType<typeof useCoursesState>

/** Everything that course screens know and can do. The actions keep their identity. */
export function useCoursesState(scope: string, startingPoint: PathStage | null) {
  const sources = useCourseSources(scope)
  const { client, account, navigation, publishedRelease, progressReady, hasSpace } = sources
  const { session, state, transition, entryPhase } = useLessonSession(scope, sources)
  const { openedCourse, localProgress, request } = state

  // The session's own progress and opened lesson are laid over what the server has, so a lesson
  // just completed doesn't have to wait for the next read.
  const progress = useMemo(
    () => mergedProgress(sources.serverProgress, { localProgress, openedCourse }),
    [sources.serverProgress, localProgress, openedCourse],
  )
  const catalog = useMemo(
    () => withLesson(sources.catalog, openedCourse?.lesson),
    [sources.catalog, openedCourse],
  )
  const pathNavigation = navigation.data?.value ?? EMPTY_PATH_NAVIGATION
  // A guest has no stored navigation to wait for. For an account, null means that it has not been
  // read yet.
  const pathNavigationReady = !account || navigation.data !== null
  // Stays undefined until progress and navigation are both there. The release switch would
  // otherwise be given a position computed from empty defaults.
  const walker = useMemo(
    () =>
      progressReady && pathNavigationReady
        ? { progress, navigation: pathNavigation, startingPoint }
        : undefined,
    [progressReady, pathNavigationReady, progress, pathNavigation, startingPoint],
  )
  const { loadError, retryLoad } = useCourseRelease(sources, walker)
  const save = useCourseCompletionState(scope)
  // Disabled, so this only watches the cache entry of the requested lesson and never fetches on
  // its own. It shows the loading and the error of a fetch started elsewhere with the same key.
  const lessonQuery = useQuery({
    ...courseLessonQuery(scope, { lessonId: request?.lessonId ?? '', release: publishedRelease }),
    enabled: false,
  })

  // The functions are made anew only when the client, scope, learning space or release changes, so
  // screens can use them as effect dependencies.
  const fetches = useMemo(
    () => ({
      // prefetchQuery doesn't reject, so the promise can be dropped. It also sends no request
      // while the cached data is still fresh.
      refreshCatalog: () => void client.prefetchQuery(courseReleaseQuery()),
      refreshProgress() {
        if (hasSpace) void client.prefetchQuery(courseProgressQuery(scope))
      },
      // Resolves without doing anything as long as no release is published for the learner.
      async preloadLesson(lessonId: string, signal: AbortSignal) {
        if (publishedRelease) await prepareLessonAhead(publishedRelease, lessonId, signal)
      },
    }),
    [client, scope, hasSpace, publishedRelease],
  )

  // A lesson counts as loading while the session opens it or its query fetches, and an error of a
  // jump goes before one of the query. An exit that has been requested but not confirmed is what
  // overlayOpen stands for.
  return {
    ready: progressReady && publishedRelease !== null,
    catalog,
    publishedRelease,
    progress,
    startingPoint,
    loadError,
    retryLoad,
    ...fetches,

    pathNavigation,
    pathNavigationReady,
    pathJumpAvailable: account !== undefined,
    pathNavigationError: account ? navigation.error : null,

    openLesson: session.openLesson,
    retryLesson: session.retryLesson,
    requestedLessonId: request?.lessonId ?? null,
    loadingLesson: state.opening || lessonQuery.isFetching,
    lessonLoadError: state.jumpError ?? lessonQuery.error,
    openedCourse,
    activeLessonId: openedCourse?.lesson.id ?? null,
    courseAttemptId: state.courseAttemptId,

    entryPhase,
    finishEntry: transition.finish,
    entryInteractive: transition.interactive,
    entryWebViewEvent: transition.webViewEvent,

    noteShownCard: session.noteShownCard,
    completeCourse: session.completeCourse,
    saving: save.pending,
    saveError: save.error,
    retrySave: save.retry,

    reviewingLessonId: state.reviewingLessonId,
    startReview: session.startReview,
    leaveReview: session.closeLesson,
    abortLesson: session.abortLesson,

    exitLessonId: state.exitLessonId,
    overlayOpen: state.exitLessonId !== null,
    requestExit: session.requestExit,
    confirmExit: session.confirmExit,
    cancelExit: session.cancelExit,
  }
}

function useLessonSession(scope: string, sources: CourseSources) {
  const { client, account, navigation, catalog, publishedRelease, serverProgress, progressReady } =
    sources
  // A guest may open lessons as soon as progress is ready; an account must also have a release to
  // show. The jump is held back until the stored navigation has been read.
  const inputs: LessonSessionInputs = {
    client,
    catalog,
    release: publishedRelease,
    serverProgress,
    mayOpen: progressReady && (!account || publishedRelease !== null),
    jump: navigation.data ? account?.navigation.jump : undefined,
  }
  const { transition, phase: entryPhase } = useCourseEntryTransition(scope)
  // The factory runs only when session memory has no session for this scope, so the inputs passed
  // here are just the first ones. Coming back to the same scope finds the earlier session.
  const [session] = useSessionState(
    `lesson:${scope}`,
    () => new LessonSession(scope, transition, inputs),
  )
  // Has no dependency list on purpose: it runs after every render that is committed. As a layout
  // effect it also comes before the start below, which therefore finds current inputs.
  useLayoutEffect(() => session.follow(inputs))
  useEffect(() => session.start(), [session])
  const state = useSyncExternalStore(session.subscribe, session.getSnapshot)
  return { session, state, transition, entryPhase }
}

/**
 * The opened lesson replaces the catalog's lesson of the same id and goes to the end: a, b, c with
 * b opened becomes a, c, b. The order of the result therefore says nothing about the course.
 * Without a lesson the same catalog object comes back.
 */
function withLesson(catalog: CourseCatalog, lesson: CourseEnvelope | undefined): CourseCatalog {
  if (!lesson) return catalog
  return { ...catalog, lessons: [...catalog.lessons.filter(({ id }) => id !== lesson.id), lesson] }
}
