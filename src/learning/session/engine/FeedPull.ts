import { onlineManager } from '@tanstack/react-query'
import type { DailyPlan } from '@/learning/progress/dailyPlan'
import type { LearningDay } from '@/learning/progress/learningDay'
import { ContractError } from '@/lib/errors/contractFault'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { whenStartupSettled } from '@/lib/startup/startupMilestones'
import type { Stop } from '@/lib/state/stateScope'
import { crypto } from '@/platform/crypto'
import type { ContinuationStatus, FeedMode } from '../sessionState'
import {
  CONTINUATION_PULL,
  expectsNewWords,
  FIRST_PULL,
  type FeedPullInput,
} from '../sources/fetchFeedSelection'
import { invalidateLearningFeedFirstPage } from '../sources/firstFeedPage'
import {
  createLearningFeedPages,
  shouldPrepareLearningFeedContinuation,
  type WordSource,
} from '../sources/learningFeedPages'
import { isCancellation, sessionError } from './sessionError'
import type { SessionRun } from './SessionRun'

/**
 * What is going on, or why the last try failed. Only an extra batch may begin while more words are
 * asked for, and then has the feed to itself.
 */
type Activity = 'idle' | 'asking for more' | 'adding words' | 'fetching a batch' | Error

/** An extra batch, and the word at which the learner asked for it. */
type Batch = { limit: number; askedAt: string | undefined }

/** How long a marked word's replacement holds back the page that ends the feed. */
const REPLACEMENT_WAIT_MS = 8000

/** A request alone may take a minute, as after a tunnel, and then its words have to be stored. */
const PULL_WAIT_MS = 90_000

/** Gets words from the server: the first page, more before they run out, and extra batches. */
export class FeedPull {
  readonly #run: SessionRun
  readonly #words: WordSource
  readonly #releaseWords: Stop
  #activity: Activity = 'idle'
  /** What a retry asks for again. */
  #failedBatch: Batch | undefined
  /** The plan has room again, and the server is to be asked about it from the beginning. */
  #hasRoom = false
  #replacementWait: ReturnType<typeof setTimeout> | undefined
  /** The server had nothing more when it was last asked. */
  #isSpent = false
  #lastTriedAt = 0
  #planDay: LearningDay | undefined

  constructor(run: SessionRun, contentKey: string | undefined) {
    this.#run = run
    this.#words = createLearningFeedPages(crypto.randomUuid(), run.spaceId, contentKey)
    // Without a subscriber it would forget how far it has come.
    this.#releaseWords = this.#words.subscribe(() => {})
  }

  /** The day whose plan the last words were taken from. */
  get planDay(): LearningDay | undefined {
    return this.#planDay
  }

  continuation(): { continuationStatus?: ContinuationStatus; continuationError?: Error } {
    const activity = this.#activity
    if (activity instanceof Error) {
      return { continuationStatus: 'error', continuationError: activity }
    }
    // The page that ends the feed stays until there are words to follow.
    const isWaiting = activity === 'idle' || activity === 'asking for more'
    if (isWaiting && this.#isSpent) {
      return { continuationStatus: this.#replacementWait ? 'loading' : 'empty' }
    }
    return activity === 'idle' ? {} : { continuationStatus: 'loading' }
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
      this.#isSpent = !page.hasMore || page.items.length === 0
      await run.pageList.append(page.items, { mode: page.mode, daily: page.daily })
      if (!run.ended && run.snapshot().status === 'starting') {
        this.#words.reset()
        return await this.start()
      }
      if (page.items.length > 0) this.continueIfDue()
      // The page may be from this morning, and its words may have been met on another device since.
      void whenStartupSettled().then(() => run.plan.refresh())
    } catch (error) {
      run.publish({ status: 'error', error: sessionError(error) })
    }
  }

  /** Pulls more words when few are left ahead. */
  continueIfDue(): void {
    if (this.#isDue()) void this.#continue()
  }

  /** Without the pause that follows a failure, or an answer without words. */
  continueSoon(): void {
    this.#lastTriedAt = 0
    this.continueIfDue()
  }

  /** Leaves a failure behind, and asks again for what couldn't be had. */
  retry(): void {
    if (this.#failedBatch) return void this.#fetchBatch(this.#failedBatch)
    if (this.#activity instanceof Error) this.#become('idle')
    this.continueSoon()
  }

  /** What the server would choose has changed. */
  invalidate(): void {
    invalidateLearningFeedFirstPage(this.#run.spaceId)
    this.continueSoon()
  }

  /** The day's plan has room for more words. One that was pulled to its end is asked for again. */
  refillPlan(): void {
    this.#hasRoom = true
    this.#failedBatch = undefined
    this.invalidate()
  }

  /**
   * Another word may take the place of a marked one as soon as the server has heard of it. Until then
   * the learner isn't told that the feed has ended.
   */
  awaitReplacement(): void {
    this.endReplacementWait()
    if (!onlineManager.isOnline()) return
    this.#replacementWait = setTimeout(() => this.endReplacementWait(), REPLACEMENT_WAIT_MS)
    this.#run.notify()
  }

  endReplacementWait(): void {
    if (!this.#replacementWait) return
    clearTimeout(this.#replacementWait)
    this.#replacementWait = undefined
    this.#run.notify()
  }

  /** Adds new words beyond the plan and selects the first. Tells whether there were any. */
  startExtraBatch(limit: number): Promise<boolean> {
    return this.#fetchBatch({ limit, askedAt: this.#selectedWord() })
  }

  async #fetchBatch(batch: Batch): Promise<boolean> {
    const run = this.#run
    if (!run.active || this.#isAdding()) return false
    this.#failedBatch = undefined
    this.#become('fetching a batch')
    try {
      this.#words.cancelPending()
      this.#words.reset()
      const page = await this.#pull('extra_new', batch.limit)
      if (!run.active) return false
      this.#isSpent = true // an extra batch is never continued
      run.update({ outOfNewWords: !page?.items.length })
      if (page?.items.length) {
        run.replica = page.replica
        const { pages, extraBatchIndex } = run.active
        run.update({ extraBatchIndex: extraBatchIndex + 1, batchStartIndex: pages.length })
        await run.pageList.append(page.items, { mode: 'extra_new', daily: page.daily })
        // Whoever has moved on meanwhile stays where they are.
        if (run.active && this.#selectedWord() === batch.askedAt) {
          run.pageList.show({ viewIndex: run.active.batchStartIndex })
        }
      }
      this.#become('idle')
      return !run.ended && !!page?.items.length
    } catch (error) {
      if (!isCancellation(error)) this.#failedBatch = batch
      this.#become(isCancellation(error) ? 'idle' : sessionError(error))
      return false
    }
  }

  cancelPending(): void {
    if (this.#words.snapshot().availability === 'active') this.#words.cancelPending()
  }

  stop(): void {
    clearTimeout(this.#replacementWait)
    this.cancelPending()
    this.#releaseWords()
  }

  #selectedWord(): string | undefined {
    const { active, contracts } = this.#run
    return active && contracts[active.viewIndex]?.eventId
  }

  #isAdding(): boolean {
    return this.#activity === 'adding words' || this.#activity === 'fetching a batch'
  }

  #become(activity: Activity): void {
    this.#activity = activity
    this.#run.notify()
  }

  #isDue(): boolean {
    const { active, wantsWords, topology } = this.#run
    if (!active || active.feedOpening || active.mode === 'extra_new' || !wantsWords) return false
    if (this.#isAdding() || this.#activity === 'asking for more' || this.#failedBatch) return false
    return shouldPrepareLearningFeedContinuation({
      remaining: topology.groups.length - 1 - topology.positionOf(active.viewIndex),
      elapsedMs: Date.now() - this.#lastTriedAt,
      retrying: this.#isSpent || this.#activity instanceof Error,
    })
  }

  async #continue(): Promise<void> {
    const run = this.#run
    this.#lastTriedAt = Date.now()
    const hadRoom = this.#hasRoom
    this.#hasRoom = false
    if (hadRoom && this.#words.snapshot().next === 'end') this.#words.reset()
    this.#become('asking for more')
    const isOver = () => run.ended || this.#activity === 'fetching a batch'
    try {
      const page = await this.#pull('plan')
      if (isOver()) return
      this.#isSpent = !page?.hasMore || page.items.length === 0
      if (page?.items.length) {
        run.replica = page.replica
        this.#activity = 'adding words'
        await run.pageList.append(page.items, { mode: page.mode, daily: page.daily })
      }
      if (hadRoom) this.endReplacementWait()
      this.#become('idle')
    } catch (error) {
      if (isOver()) return
      // On the way to the closing page the feed is out of view for a moment, which cuts off the pull.
      if (isCancellation(error)) {
        this.#lastTriedAt = 0
        this.#hasRoom ||= hadRoom
      }
      this.#become(isCancellation(error) ? 'idle' : sessionError(error))
    }
    this.continueIfDue()
  }

  async #pull(requested: FeedMode, batchLimit?: number) {
    const input = () => this.#input(requested, batchLimit)
    const page = await this.#words.pull(input, { timeoutMs: PULL_WAIT_MS }).catch((error) => {
      // Words that nobody waits for any more would be passed over by the next pull.
      if (isWaitTimeout(error)) this.cancelPending()
      throw error
    })
    if (page && requested === 'plan') this.#planDay = page.detail.daily.day
    return page?.detail
  }

  #input(requested: FeedMode, batchLimit: number | undefined): FeedPullInput {
    const { active, pageList, spaceId } = this.#run
    return {
      request: { pullType: active && requested === 'plan' ? CONTINUATION_PULL : FIRST_PULL },
      context: { spaceId, requested, batchLimit, ...pageList.given() },
    }
  }
}

const isWaitTimeout = (error: unknown) =>
  error instanceof ContractError && error.fault.code === 'wait-timeout'

const nothingToLearn = (daily: DailyPlan | undefined) =>
  Object.assign(
    new LocalizedError(daily?.allIntroduced ? '当前词书内容已全部学过。' : '当前学习安排已完成。'),
    { name: 'NothingToLearnError' },
  )
