/*
 * Keeps the state of lesson openings for one scope: it opens a lesson, with or without a jump over
 * skipped ones, records its finished run and asks before an unfinished run is dropped. What the
 * screens see goes through one snapshot store, while the saving promise, the shown card and the
 * resolver of the exit question stay in private fields. Progress is merged from the server's and
 * the local one whenever it is needed, so follow() has to bring in new inputs. After a wait, the
 * session checks that it is still mounted and the run still wanted before it publishes a result.
 */
import type { QueryClient } from '@tanstack/react-query'
import { courseFinished, startAttempt, type CourseAttempt } from '@/course/model/courseAttempt'
import type { CourseProgress } from '@/course/model/courseProgress'
import type { CourseCatalog, CourseRelease } from '@/course/model/courseRelease'
import { restoreCourseProgress } from '@/course/model/restoreCourseProgress'
import { recordCourseCompletion } from '@/learning/progress/courseProgressQueries'
import { courseAccountScope } from '@/learning/progress/courseRecords'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { errorText } from '@/lib/errors/errorText'
import { accessTokenOwner } from '@/lib/http/accessTokens'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import type { DeviceOperation } from '@/lib/device/deviceOperations'
import { debugFail, debugLog } from '@/lib/telemetry/debugLog'
import { captureProduct, productId } from '@/lib/reporting/productEvents'
import type { CourseEntryTransition } from './CourseEntryTransition'
import { courseLessonQuery, courseLessonsKey, type OpenedCourse } from './courseLessonQuery'
import type { PathNavigationResource } from './coursePathNavigationResource'

export type LessonSessionState = {
  openedCourse: OpenedCourse | null
  /** Names this opening in product events. */
  courseAttemptId: string | null
  /** What happened here that the server's progress may not show yet. */
  localProgress: CourseProgress | null
  /**
   * Stays set after the opening has ended, well or not, because retryLesson repeats it.
   */
  request: LessonOpenRequest | null
  opening: boolean
  /**
   * Set only when saving a jump fails. A lesson that fails to load is just logged and makes the
   * opening resolve to false.
   */
  jumpError: Error | null
  /**
   * Not null while the question before leaving waits for its answer.
   */
  exitLessonId: string | null
  reviewingLessonId: string | null
}

type LessonOpenRequest = {
  lessonId: string
  /**
   * One entry is enough to make the opening a jump, which must be saved before the lesson begins.
   */
  skippedLessonIds: readonly string[]
  /** Kept, so that a retry commits the same jump and no second one. */
  jump?: DeviceOperation<undefined>
}

/** What the provider has read by now. */
export type LessonSessionInputs = {
  client: QueryClient
  catalog: CourseCatalog
  release: CourseRelease | null
  serverProgress: CourseProgress
  mayOpen: boolean
  /** Absent until the earlier jumps have been read. */
  jump: PathNavigationResource['jump'] | undefined
}

/** Opens one lesson at a time, records its end, and asks before it is left unfinished. */
export class LessonSession {
  readonly #store = createSnapshotStore<LessonSessionState>({
    openedCourse: null,
    courseAttemptId: null,
    localProgress: null,
    request: null,
    opening: false,
    jumpError: null,
    exitLessonId: null,
    reviewingLessonId: null,
  })
  readonly subscribe = this.#store.subscribe
  readonly getSnapshot = this.#store.getSnapshot

  readonly #scope: string
  readonly #entry: CourseEntryTransition
  #inputs: LessonSessionInputs
  #mounted = true
  /** Saves the open lesson's result. Kept, so that it is saved once; cleared when saving fails. */
  #completion: Promise<void> | undefined
  /** Published only with the question before leaving, so that no card redraws the screens. */
  #shownCardId: string | undefined
  /**
   * Resolves the promise of requestExit. While it is set a question is open, which blocks new
   * openings and a second request.
   */
  #answerExit: ((leaves: boolean) => void) | undefined

  constructor(scope: string, entry: CourseEntryTransition, inputs: LessonSessionInputs) {
    this.#scope = scope
    this.#entry = entry
    this.#inputs = inputs
  }

  /**
   * Notifies no subscriber. An opening under way keeps the client and release it started with.
   */
  follow(inputs: LessonSessionInputs): void {
    this.#inputs = inputs
  }

  /** After the stop, what is still under way changes nothing. */
  start(): () => void {
    // Set again, because after a stop and a new start each opening would otherwise be discarded as
    // unwanted.
    this.#mounted = true
    return () => {
      this.#mounted = false
      // A caller still waiting in requestExit gets false instead of waiting forever.
      this.#settleExit(false)
    }
  }

  /** Whether the lesson is open now. With skipped lessons, the jump over them is saved first. */
  readonly openLesson = (
    lessonId: string,
    skippedLessonIds: readonly string[] = [],
  ): Promise<boolean> => this.#open({ lessonId, skippedLessonIds })

  readonly retryLesson = async (): Promise<boolean> => {
    const { request } = this.getSnapshot()
    return request !== null && this.#open(request)
  }

  /** The page keeps the run to itself until its end, and tells only which card it shows. */
  readonly noteShownCard = (cardId: string): void => {
    this.#shownCardId = cardId
  }

  /** Records the run once. A second call meanwhile shares the outcome of the first. */
  readonly completeCourse = async (lessonId: string, attempt: CourseAttempt): Promise<void> => {
    const { openedCourse } = this.getSnapshot()
    if (openedCourse?.lesson.id !== lessonId) throw new Error('Course session is no longer active')
    if (!courseFinished(openedCourse.lesson, attempt))
      throw new Error('Only completed courses may be recorded')
    // A finished run can no longer be lost, so an open question is answered with staying.
    this.cancelExit()
    // The promise stays in place after it has resolved, so a late second call records nothing
    // either. If saving fails, all waiting callers get the error and the next call tries again.
    await (this.#completion ??= this.#record(lessonId, attempt))
  }

  /** Whether the learner leaves. They are asked only when they would lose a run. */
  readonly requestExit = async (): Promise<boolean> => {
    if (this.#answerExit) return false
    const lessonId = this.#unfinishedLessonId()
    // With a completion under way or done, leaving loses nothing, so no question is needed.
    if (lessonId === undefined || this.#completion) {
      this.closeLesson()
      return true
    }
    debugLog('courses', 'exit_requested', { lessonId })
    return new Promise((resolve) => {
      this.#answerExit = resolve
      // Publishes the run up to the shown card, so that closeLesson finds it in the merged
      // progress.
      this.#store.update({ exitLessonId: lessonId, localProgress: this.#progressSoFar() })
    })
  }

  readonly confirmExit = (): void => {
    const { exitLessonId } = this.getSnapshot()
    if (exitLessonId === null || !this.#isActive(exitLessonId)) return this.cancelExit()
    // Closes before the promise resolves, so the caller of requestExit finds no open lesson.
    this.closeLesson()
    debugLog('courses', 'exit_confirmed', { lessonId: exitLessonId })
    this.#settleExit(true)
  }

  /**
   * May be called with no question open; then it only sets exitLessonId to null.
   */
  readonly cancelExit = (): void => {
    if (this.#answerExit)
      debugLog('courses', 'exit_cancelled', { lessonId: this.getSnapshot().exitLessonId })
    this.#settleExit(false)
  }

  /** Closes the lesson without a question, and tells whether it was the open one. */
  readonly abortLesson = (lessonId: string): boolean => {
    if (!this.#isActive(lessonId)) return false
    this.cancelExit()
    this.closeLesson()
    return true
  }

  readonly startReview = (lessonId: string): void => {
    if (this.#isActive(lessonId)) this.#store.update({ reviewingLessonId: lessonId })
  }

  readonly closeLesson = (): void => {
    // The new progress is computed before the update, while the lesson still counts as open and
    // its local attempt wins over the server's. Clearing openedCourse first could let an older
    // server attempt replace it.
    this.#store.update({
      openedCourse: null,
      reviewingLessonId: null,
      localProgress: this.#finishedProgress(),
    })
    this.#entry.clear()
  }

  /**
   * Resolves to false when the opening is refused, fails or is no longer wanted by the time it is
   * ready.
   */
  async #open(request: LessonOpenRequest): Promise<boolean> {
    const { lessonId, skippedLessonIds } = request
    const { client, release, mayOpen, jump } = this.#inputs
    const jumps = skippedLessonIds.length > 0
    // Counts fetches of any lesson in this scope, including those that this session did not start.
    const isFetching = client.isFetching({ queryKey: courseLessonsKey(this.#scope) }) > 0
    const isBusy = this.getSnapshot().opening || this.#answerExit || isFetching
    if (isBusy || !mayOpen || (jumps && !jump)) return false
    // The running attempt is kept. A finished lesson goes on from here and starts afresh.
    if (!jumps && this.#unfinishedLessonId() === lessonId) return true

    const attemptId = productId()
    const observeStage = this.#entry.start(lessonId, attemptId)
    const owner = accessTokenOwner()
    // A stop or a change of account makes the result void. isWanted also fails when the learner
    // has meanwhile asked to leave the lesson that is still open.
    const isCurrent = () => this.#mounted && accessTokenOwner() === owner
    const isWanted = () => isCurrent() && !this.#answerExit
    this.#store.update({ opening: true, request, jumpError: null })
    try {
      // Fetched before the jump is saved, so that no jump is committed to a lesson that fails to
      // load.
      const opened = await client.fetchQuery(
        courseLessonQuery(this.#scope, { lessonId, release, observeStage }),
      )
      const isSaved = isWanted() && (!jumps || (await this.#saveJump(request, isCurrent)))
      // Checked again, since saving the jump took time as well.
      if (isSaved && isWanted()) {
        this.#begin(opened, attemptId)
        return true
      }
    } catch (error) {
      debugFail('courses', 'lesson_load_failed', { lessonId, reason: errorText(error) })
    } finally {
      this.#store.update({ opening: false })
    }
    // Reached only when nothing was opened, as success has already returned.
    this.#entry.finish(lessonId, false)
    return false
  }

  async #saveJump(request: LessonOpenRequest, isCurrent: () => boolean): Promise<boolean> {
    const { lessonId, skippedLessonIds } = request
    const { lastLessonId, completedLessons } = this.#progress()
    try {
      // A retry reuses its prepared jump. Otherwise completed lessons are left out: skipping a, b
      // and c with b completed prepares a jump over a and c.
      const jump =
        request.jump ??
        this.#inputs.jump?.prepare({
          lessonId,
          previousCompletion: lastLessonId,
          skippedLessonIds: skippedLessonIds.filter((id) => !completedLessons.includes(id)),
        })
      // Stored before the commit, so that a failed commit leaves the operation in the request for
      // retryLesson.
      this.#store.update({ request: { ...request, jump } })
      await jump?.commit()
      return jump !== undefined
    } catch (cause) {
      debugFail('courses', 'path_jump_save_failed', { lessonId, reason: errorText(cause) })
      if (isCurrent())
        this.#store.update({ jumpError: new LocalizedError('课程跳转未保存，请重试。', { cause }) })
      return false
    }
  }

  #begin(openedCourse: OpenedCourse, courseAttemptId: string): void {
    const { lesson } = openedCourse
    const progress = this.#finishedProgress()
    // Replaces any earlier attempt. As the lesson is now the open one, this local attempt also
    // wins over the server's in the merge.
    const attempts = { ...progress.attempts, [lesson.id]: startAttempt(lesson) }
    // Otherwise completeCourse would return the previous run's promise and never record this one.
    this.#completion = undefined
    this.#shownCardId = undefined
    this.#store.update({
      openedCourse,
      courseAttemptId,
      reviewingLessonId: null,
      localProgress: { ...progress, attempts },
    })
  }

  async #record(lessonId: string, attempt: CourseAttempt): Promise<void> {
    const { courseAttemptId } = this.getSnapshot()
    // The lesson id alone is not enough, because reopening the same lesson starts another run
    // under a new attempt id.
    const isSameRun = () =>
      this.#isActive(lessonId) && this.getSnapshot().courseAttemptId === courseAttemptId
    // Without an account nothing is sent, and the result is kept in the local progress only.
    const isMember = courseAccountScope(this.#scope) !== null
    try {
      if (isMember)
        await recordCourseCompletion(this.#scope, lessonId, attempt, this.#inputs.client)
    } catch (error) {
      // Allows another try, but must not clear the promise of a run that began meanwhile.
      if (isSameRun()) this.#completion = undefined
      throw error
    }
    if (!this.#mounted || !isSameRun()) return
    const audience = isMember ? 'member' : 'guest'
    captureProduct('lesson_completed', {
      lesson_id: lessonId,
      attempt_id: courseAttemptId,
      audience,
    })
    // Read after the wait, so that progress which arrived during the save is kept.
    const { completedLessons, attempts } = this.#progress()
    this.#store.update({
      localProgress: {
        lastLessonId: lessonId,
        completedLessons: [...new Set([...completedLessons, lessonId])],
        attempts: { ...attempts, [lessonId]: attempt },
      },
    })
  }

  #settleExit(leaves: boolean): void {
    const answer = this.#answerExit
    // Cleared before the answer is given, so it is given once and a new question can follow.
    this.#answerExit = undefined
    this.#store.update({ exitLessonId: null })
    answer?.(leaves)
  }

  #isActive(lessonId: string): boolean {
    return this.getSnapshot().openedCourse?.lesson.id === lessonId
  }

  #unfinishedLessonId(): string | undefined {
    const lesson = this.getSnapshot().openedCourse?.lesson
    const attempt = lesson && this.#progress().attempts[lesson.id]
    return lesson && attempt && !courseFinished(lesson, attempt) ? lesson.id : undefined
  }

  #progress(): CourseProgress {
    return mergedProgress(this.#inputs.serverProgress, this.getSnapshot())
  }

  /** Every card before the one that is shown has been completed. */
  #progressSoFar(): CourseProgress {
    const progress = this.#progress()
    const lesson = this.getSnapshot().openedCourse?.lesson
    const cardIds = lesson?.cards.map(({ id }) => id) ?? []
    const currentCardId = cardIds.find((id) => id === this.#shownCardId)
    // No card was noted, or it belongs to another lesson, so the progress stays as it is.
    if (!lesson || currentCardId === undefined) return progress
    // With cards a, b and c and c on screen, a and b count as completed.
    const completed = cardIds.slice(0, cardIds.indexOf(currentCardId))
    const attempt = { ...startAttempt(lesson), currentCardId, completed }
    return { ...progress, attempts: { ...progress.attempts, [lesson.id]: attempt } }
  }

  #finishedProgress(): CourseProgress {
    return restoreCourseProgress(this.#inputs.catalog, this.#progress())
  }
}

/** The server knows best how a lesson went, except for the one that is open here. */
export function mergedProgress(
  server: CourseProgress,
  {
    localProgress: local,
    openedCourse,
  }: Pick<LessonSessionState, 'localProgress' | 'openedCourse'>,
): CourseProgress {
  if (!local) return server
  const activeId = openedCourse?.lesson.id
  const active = activeId !== undefined && local.attempts[activeId]
  // Completed lessons are united, so one finished on either side stays finished. If both sides
  // hold attempts for x and y and y is open, x comes from the server and y from here.
  return {
    lastLessonId: local.lastLessonId ?? server.lastLessonId,
    completedLessons: [...new Set([...server.completedLessons, ...local.completedLessons])],
    attempts: { ...local.attempts, ...server.attempts, ...(active && { [activeId]: active }) },
  }
}
