import type { DailyPlan } from '@/learning/progress/dailyPlan'
import type { LearningDay } from '@/learning/progress/learningDay'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { errorFromFault } from '@/lib/state/contractFault'
import type { Stop } from '@/lib/state/stateScope'
import { crypto } from '@/platform/crypto'
import type { ContinuationStatus, FeedMode } from '../sessionState'
import { CONTINUATION_PULL, FIRST_PULL, type FeedPullInput } from '../sources/fetchFeedSelection'
import { invalidateLearningFeedFirstPage } from '../sources/firstFeedPage'
import {
  createLearningFeedPages,
  shouldPrepareLearningFeedContinuation,
  type LearningFeedPages,
} from '../sources/learningFeedPages'
import { isCancellation, sessionError } from './sessionError'
import type { SessionRun } from './SessionRun'

/** Gets words from the server: the first page, more before they run out, and extra batches. */
export class FeedPull {
  readonly #run: SessionRun
  readonly #source: LearningFeedPages
  readonly #unsubscribe: Stop
  /** A continuation is under way, from its request until its pages are there. */
  #continuing = false
  /** A pulled page is being turned into pages, or an extra batch is being fetched. */
  #applying = false
  #applyError: Error | undefined
  /** The server has nothing more for now. */
  #exhausted = false
  #lastTriedAt = 0
  #planDay: LearningDay | undefined

  constructor(run: SessionRun, contentKey: string | undefined) {
    this.#run = run
    this.#source = createLearningFeedPages(crypto.randomUuid(), run.spaceId, contentKey)
    this.#unsubscribe = this.#source.subscribe(() => run.notify())
  }

  /** The day whose plan the last words were taken from. */
  get planDay(): LearningDay | undefined {
    return this.#planDay
  }

  pullError(): Error | undefined {
    const { error, nextError } = this.#source.snapshot()
    const fault = error ?? nextError
    return fault ? errorFromFault(fault) : undefined
  }

  continuation(): { continuationStatus?: ContinuationStatus; continuationError?: Error } {
    const continuationError = this.#applyError ?? this.pullError()
    if (this.#isLoading()) return { continuationStatus: 'loading', continuationError }
    if (continuationError) return { continuationStatus: 'error', continuationError }
    return this.#exhausted ? { continuationStatus: 'empty' } : {}
  }

  async start(): Promise<void> {
    const run = this.#run
    try {
      const page = await this.#pull('plan')
      if (run.ended) return
      if (!page || (page.items.length === 0 && expectsNewWords(page.daily))) {
        throw nothingToLearn(page?.daily)
      }
      run.replica = page.replica
      this.#exhausted = !page.hasMore || page.items.length === 0
      await run.pages.append(page.items, { mode: page.mode, daily: page.daily })
      if (page.items.length > 0) this.continueIfDue()
    } catch (error) {
      // The source's own failure shows without being published.
      if (!run.ended && !this.pullError())
        run.publish({ status: 'error', error: sessionError(error) })
    }
  }

  /** Pulls more words when few are left ahead. */
  continueIfDue(): void {
    if (this.#isDue()) void this.#continue()
  }

  /** The same, without the pause that follows a failure or an empty answer. */
  retry(): void {
    this.#lastTriedAt = 0
    if (this.#run.active?.mode === 'extra_new') this.#forgetFailedBatch()
    else this.continueIfDue()
  }

  /** What the server would choose has changed. */
  invalidate(): void {
    invalidateLearningFeedFirstPage(this.#run.spaceId)
    this.retry()
  }

  /** The learner wants more words today. A plan that was pulled to its end is asked for again. */
  extendPlan(): void {
    if (this.#source.snapshot().next === 'end') {
      this.#source.reset()
      this.#exhausted = false
      this.#run.update({ mode: 'plan', outOfNewWords: false }) // also after an extra batch
    }
    this.invalidate()
  }

  /** Adds new words beyond the plan and selects the first. Tells whether there were any. */
  async startExtraBatch(limit: number): Promise<boolean> {
    const run = this.#run
    if (!run.active || this.#applying) return false
    this.#applying = true
    this.#applyError = undefined
    try {
      this.#source.cancelPending()
      this.#source.reset()
      const page = await this.#pull('extra_new', limit)
      if (!run.active) return false
      this.#exhausted = true // an extra batch is never continued
      run.update({ outOfNewWords: !page?.items.length })
      if (!page?.items.length) return false

      run.replica = page.replica
      const { pages, extraBatchIndex } = run.active
      run.update({ extraBatchIndex: extraBatchIndex + 1, batchStartIndex: pages.length })
      await run.pages.append(page.items, { mode: 'extra_new', daily: page.daily })
      if (run.active) run.pages.show({ viewIndex: run.active.batchStartIndex })
      return !run.ended
    } catch (error) {
      if (!isCancellation(error)) this.#applyError = sessionError(error)
      return false
    } finally {
      this.#applying = false
      run.notify()
    }
  }

  cancelPending(): void {
    if (this.#source.snapshot().availability === 'active') this.#source.cancelPending()
  }

  stop(): void {
    this.cancelPending()
    this.#unsubscribe()
  }

  /** Drops a failed extra batch, which is never continued: the closing page then offers the next. */
  #forgetFailedBatch(): void {
    if (this.continuation().continuationStatus !== 'error') return
    this.#applyError = undefined
    this.#source.reset()
    this.#run.notify()
  }

  #isLoading(): boolean {
    const { activity, loadingNext } = this.#source.snapshot()
    return this.#applying || activity !== 'idle' || loadingNext
  }

  #isDue(): boolean {
    const { active, inView, topology } = this.#run
    if (!active || active.feedOpening || active.mode === 'extra_new' || !inView) return false
    if (this.#continuing || this.#isLoading()) return false
    return shouldPrepareLearningFeedContinuation({
      remaining: topology.groups.length - 1 - topology.positionOf(active.viewIndex),
      elapsedMs: Date.now() - this.#lastTriedAt,
      retrying: this.continuation().continuationStatus !== undefined,
    })
  }

  async #continue(): Promise<void> {
    const run = this.#run
    this.#continuing = true
    this.#lastTriedAt = Date.now()
    this.#applyError = undefined
    try {
      const page = await this.#pull('plan')
      // An extra batch that began meanwhile has the feed to itself.
      if (run.active && !this.#applying) {
        this.#exhausted = !page?.hasMore || page.items.length === 0
        if (page) {
          run.replica = page.replica
          this.#applying = true
          await run.pages
            .append(page.items, { mode: page.mode, daily: page.daily })
            .finally(() => (this.#applying = false))
        }
      }
    } catch (error) {
      if (!isCancellation(error) && !this.pullError()) this.#applyError = sessionError(error)
    }
    this.#continuing = false
    run.notify()
    this.continueIfDue()
  }

  async #pull(requested: FeedMode, batchLimit?: number) {
    const page = await this.#source.pull(() => this.#input(requested, batchLimit))
    if (page && requested === 'plan') this.#planDay = page.detail.daily.day
    return page?.detail
  }

  #input(requested: FeedMode, batchLimit: number | undefined): FeedPullInput {
    const { active, contracts, pages, spaceId } = this.#run
    // A word that is done with may come again.
    const done = new Set(
      contracts
        .filter((_, at) => ['committed', 'skipped'].includes(active?.pages[at]?.reviewStatus ?? ''))
        .map(({ eventId }) => eventId),
    )
    const open = contracts.filter(({ eventId }) => !done.has(eventId))
    return {
      request: { pullType: active && requested === 'plan' ? CONTINUATION_PULL : FIRST_PULL },
      context: {
        spaceId,
        requested,
        batchLimit,
        issuedClipIds: [...pages.issuedClips],
        issuedIdentityIds: open.map(({ identityId }) => identityId),
      },
    }
  }
}

const expectsNewWords = ({ remainingNew, complete, dueCount }: DailyPlan) =>
  remainingNew > 0 && !complete && dueCount === 0

const nothingToLearn = (daily: DailyPlan | undefined) =>
  new LocalizedError(daily?.allIntroduced ? '当前词书内容已全部学过。' : '当前学习安排已完成。')
