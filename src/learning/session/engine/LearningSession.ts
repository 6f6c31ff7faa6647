import { onlineManager } from '@tanstack/react-query'
import type { LearningDay } from '@/learning/progress/learningDay'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { createListeners } from '@/lib/state/listeners'
import { shallowEqual } from '@/lib/state/snapshotStore'
import type { FeedReference } from '../FeedEntry'
import type { ClipGroup } from '../LearningClipTopology'
import type { LearningFlowState, SessionSnapshot } from '../sessionState'
import { invalidateLearningFeedFirstPage } from '../sources/firstFeedPage'
import { emptyFeed } from './PageList'
import { SessionRun, type SessionSurroundings } from './SessionRun'

const IDLE = { status: 'idle' } as const
const NO_GROUPS: readonly ClipGroup[] = []
const EXTRA_BATCH_SIZE = 5

/**
 * The engine of the home feed, for one learner, space and choice of content. The work is done by the
 * parts of its current run. Every operation is bound, and can be handed on as a callback.
 */
export class LearningSession {
  readonly #spaceId: string | null
  readonly #userId: string | null
  readonly #contentKey: string | undefined
  readonly #listeners = createListeners()
  readonly #surroundings: SessionSurroundings = {
    mediaActive: true,
    mediaVisible: true,
    endVisible: false,
    memoryConstrained: false,
    masterySignature: undefined,
  }
  #run: SessionRun | undefined
  #snapshot: SessionSnapshot = IDLE
  #presentation: LearningFlowState = IDLE
  #endedForDay: LearningDay | undefined

  constructor(spaceId: string | null, userId: string | null, contentKey?: string) {
    this.#spaceId = spaceId
    this.#userId = userId
    this.#contentKey = contentKey
  }

  readonly subscribe = this.#listeners.subscribe

  /** The same object for as long as nothing in it changed. So is the presentation. */
  readonly getSnapshot = (): SessionSnapshot =>
    (this.#snapshot = unlessEqual(this.#run?.snapshot() ?? IDLE, this.#snapshot))

  readonly getPresentationSnapshot = (): LearningFlowState =>
    (this.#presentation = unlessEqual(presentationOf(this.getSnapshot()), this.#presentation))

  readonly getClipGroups = (): readonly ClipGroup[] => this.#run?.topology.groups ?? NO_GROUPS

  // Beginning and ending

  readonly start = async (): Promise<void> => {
    const { status } = this.getSnapshot()
    if (status !== 'active' && status !== 'starting') await this.#restart()
  }

  readonly openFeed = async (reference: FeedReference): Promise<void> => {
    if (!this.#run?.active) this.#beginRun()?.publish({ ...emptyFeed(), feedOpening: true })
    await this.#run?.opening.open(reference)
  }

  /** Ends all work without telling the listeners. The session can be started again. */
  readonly dispose = (): void => {
    this.#run?.end()
    this.#run = undefined
  }

  /** Keeps its place for when the screens are back. A start that has no pages yet is made anew then. */
  readonly rest = (): void => {
    if (this.#run?.active) this.setMediaActive(false)
    else this.dispose()
  }

  readonly returnHome = (): void => {
    this.dispose()
    this.#listeners.notify()
  }

  /** A plan that was pulled to its end is never continued, so a later day needs a new start. */
  readonly endIfOlderThan = (today: LearningDay): void => {
    const planDay = this.#run?.pull.planDay
    // Only once: after a change of time zone, the two may disagree about the day for a while.
    if (!planDay || planDay >= today || today === this.#endedForDay) return
    this.#endedForDay = today
    this.returnHome()
  }

  // Pages and reviews

  readonly selectPage = (index: number): boolean => this.#run?.pageList.select(index) ?? false
  readonly selectStreamEntry = (stepId: string) => this.#run?.pageList.selectStep(stepId)
  readonly settleCurrentPage = () => this.#run?.reviews.settle()
  readonly omitReportedClip = (clipId: string): void => {
    this.#run?.pageList.omitClip(clipId)
    this.invalidateFirstPage() // or the next start would show the clip again
  }
  readonly refreshMastery = async () => this.#run?.mastery.refresh()
  readonly reportMasteryUploaded = () => this.#run?.mastery.markUploaded()
  readonly confirmMastery = async (stepId: string, feedback: () => Promise<unknown>) =>
    this.#run?.mastery.confirm(stepId, feedback)

  // More words, clips and content

  readonly startExtraNewBatch = async (limit = EXTRA_BATCH_SIZE): Promise<boolean> =>
    this.#run?.pull.startExtraBatch(limit) ?? false
  readonly requestStreamEntries = () => this.#run?.pull.continueIfDue()
  readonly retryStreamEntries = () => this.#run?.pull.retry()
  readonly requestHorizontalEntries = () => this.#run?.sideways.prepare('current')
  readonly refreshPlan = async () => this.#run?.plan.refresh()
  readonly rebindContent = async () => this.#run?.content.rebind()

  readonly invalidateFirstPage = (): void => {
    if (this.#spaceId) invalidateLearningFeedFirstPage(this.#spaceId)
  }

  readonly invalidateContinuation = (): void => {
    this.invalidateFirstPage()
    this.#run?.pull.continueSoon()
  }

  // Players and surroundings

  readonly reportPlayerReady = (stepId: string) => this.#run?.player.ready(stepId)
  readonly reportPlayerReleased = (stepId: string) => this.#run?.player.released(stepId)
  readonly reportFirstFrame = (stepId: string) => this.#run?.player.firstFrame(stepId)
  readonly reportPlaybackEnded = (stepId: string) => this.#run?.player.ended(stepId)
  readonly reportPlaybackError = (stepId: string, error: Error) =>
    this.#run?.player.failed(stepId, error)
  readonly setPlaybackMoving = (moving: boolean) => this.#run?.media.setMoving(moving)

  readonly setMediaActive = (active: boolean): void => {
    if (active === this.#surroundings.mediaActive) return
    this.#surroundings.mediaActive = active
    this.#followView()
  }

  readonly setMediaVisible = (visible: boolean): void => {
    if (visible === this.#surroundings.mediaVisible) return
    this.#surroundings.mediaVisible = visible
    this.#followView()
    void this.refreshPlan()
  }

  readonly setEndVisible = (visible: boolean): void => {
    if (visible === this.#surroundings.endVisible) return
    this.#surroundings.endVisible = visible
    this.#followView()
    void this.refreshPlan()
  }

  /** From now on only the selected page is served. */
  readonly reportMemoryPressure = (): void => {
    this.#surroundings.memoryConstrained = true
    this.#run?.startup.stop()
    this.#run?.media.reconcile()
  }

  // Failures

  /** Tries again what is failing, the most important first. */
  readonly retry = (): void => {
    const run = this.#run
    if (!run?.active) return void this.start()
    const { transitionError, reviewError, pages, viewIndex } = run.active
    const page = pages[viewIndex]
    if (transitionError) run.opening.retry(() => void this.#restart())
    else if (reviewError) run.reviews.retry()
    else if (page?.contentUnavailable || page?.contentPending) run.content.retry()
    else run.media.retrySelected()
  }

  /** Back to the feed, without the clip that can't be opened. */
  readonly giveUpOpening = (): void => this.#run?.opening.giveUp(() => void this.#restart())

  /** The first failure on the screen that a connection may cure. */
  readonly readRecoveryFailure = (): Error | undefined =>
    this.#run?.inView ? failuresOf(this.getSnapshot()).find(isRecoverableNetworkError) : undefined

  readonly recoverNetwork = (): void => {
    const run = this.#run
    if (!run?.inView || !onlineManager.isOnline()) return
    const snapshot = this.getSnapshot()
    if (snapshot.status === 'error' && isRecoverableNetworkError(snapshot.error)) void this.start()
    if (snapshot.status !== 'active') return
    if (isRecoverableNetworkError(snapshot.transitionError)) this.retry()
    if (isRecoverableNetworkError(snapshot.continuationError)) run.pull.retry()
    run.content.retry(isRecoverableNetworkError)
    run.grants.forgiveAll()
  }

  async #restart(): Promise<void> {
    const run = this.#beginRun()
    run?.notify()
    await run?.pull.start()
  }

  #beginRun(): SessionRun | undefined {
    if (!this.#spaceId || !this.#userId) return undefined
    this.dispose()
    return (this.#run = new SessionRun({
      spaceId: this.#spaceId,
      userId: this.#userId,
      contentKey: this.#contentKey,
      surroundings: this.#surroundings,
      notify: this.#listeners.notify,
    }))
  }

  #followView(): void {
    const run = this.#run
    if (!run) return
    if (run.wantsWords) run.pull.continueIfDue()
    else {
      run.plan.cancel()
      if (run.active) run.pull.cancelPending() // a start goes on, to be there on return
    }
    if (run.inView) {
      run.media.reconcileSoon({ recheck: true })
      this.recoverNetwork()
      return
    }
    run.grants.stop()
    run.content.cancelLoad()
    run.startup.stop()
    run.media.reconcile()
  }
}

const unlessEqual = <T extends object>(next: T, last: T): T =>
  shallowEqual(next, last) ? last : next

function presentationOf(snapshot: SessionSnapshot): LearningFlowState {
  if (snapshot.status !== 'active') return snapshot
  const page = snapshot.pages[snapshot.viewIndex]
  return {
    status: 'active',
    sessionId: snapshot.sessionId,
    feedOpening: snapshot.feedOpening,
    feedEmpty: snapshot.feedEmpty,
    transitionError: snapshot.transitionError,
    reviewError: snapshot.reviewError,
    mode: snapshot.mode,
    extraBatchIndex: snapshot.extraBatchIndex,
    batchStartIndex: snapshot.batchStartIndex,
    outOfNewWords: snapshot.outOfNewWords,
    activeClip: !snapshot.feedEmpty && page !== undefined,
    mediaError: page?.contentError ?? page?.mediaError,
  }
}

function failuresOf(snapshot: SessionSnapshot): (Error | undefined)[] {
  if (snapshot.status === 'error') return [snapshot.error]
  if (snapshot.status !== 'active') return []
  const { transitionError, continuationError } = snapshot
  return [
    transitionError,
    continuationError,
    ...snapshot.pages.map(({ contentError }) => contentError),
  ]
}
