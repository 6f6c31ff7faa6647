import { beginGoalFeedback } from '@/learning/progress/goalFeedback'
import {
  saveLearningEvent,
  subscribeWordEvents,
  type WordEvent,
} from '@/learning/progress/learningEvents'
import { currentAccountId } from '@/lib/http/accessTokens'
import type { Stop } from '@/lib/state/stateScope'
import { captureFault } from '@/lib/telemetry/monitoring'
import { captureHaptics } from '@/ui/haptics'
import type { ReviewStatus } from '../sessionState'
import { wasShown } from './PlayerReports'
import { sessionError } from './sessionError'
import type { SessionRun } from './SessionRun'

/** Records one learning event for each word that the learner watched to its end and then left. */
export class Reviews {
  readonly #run: SessionRun
  /** By event id. Whole events, for their pages may be gone when the learner retries. */
  readonly #failed = new Map<string, { event: WordEvent; error: unknown }>()

  /** Words that were left while they were marked as known, or about to be. */
  readonly #leftWhileMarked = new Set<string>()
  readonly #unsubscribe: Stop

  constructor(run: SessionRun) {
    this.#run = run
    this.#unsubscribe = subscribeWordEvents((spaceId, { identityId }) => {
      if (spaceId === run.spaceId) run.pageList.omitReviewed(identityId)
    })
  }

  /** The learner is done with the selected word. */
  settle(): void {
    const run = this.#run
    const index = run.active?.viewIndex ?? -1
    const page = run.active?.pages[index]
    if (!page) return
    if (!page.readOnly) this.#settleWord(run.contracts[index]!.eventId)
    else if (wasShown(page) && page.reviewStatus === 'unreviewed') {
      run.patchPage(index, { reviewStatus: 'committed' })
    }
  }

  /** Unless the word is known now, it counts as any other that was left. */
  markEnded(eventId: string): void {
    if (this.#leftWhileMarked.delete(eventId)) this.#settleWord(eventId)
  }

  retry(): void {
    this.#run.update({ reviewError: undefined })
    for (const { event } of [...this.#failed.values()]) void this.#submit(event)
  }

  /** Nobody is left to press "retry", so what failed gets one more try by itself. */
  stop(): void {
    const { spaceId, userId } = this.#run
    this.#unsubscribe()
    for (const { event, error } of this.#failed.values()) {
      if (currentAccountId() === userId) saveLearningEvent(spaceId, event).catch(reportLost)
      else reportLost(error)
    }
  }

  /** It counts when one of its clips was watched, whichever of them it was left from. */
  #settleWord(eventId: string): void {
    const run = this.#run
    if (!run.active) return
    const { pages, viewIndex } = run.active
    const row = pages.flatMap((_, at) => (run.contracts[at]!.eventId === eventId ? at : []))
    const isMarked = row.some((at) => pages[at]!.reviewStatus === 'skipped')
    if (isMarked || run.mastery.isBeingMarked(eventId)) {
      return void this.#leftWhileMarked.add(eventId)
    }
    if (row.some((at) => pages[at]!.reviewStatus !== 'unreviewed')) return
    const watched = row.filter((at) => pages[at]!.watchedToEnd)
    const index = watched.includes(viewIndex) ? viewIndex : watched[0]
    if (index === undefined) return
    const { identityId, clipId, contentProjectionDigest } = run.contracts[index]!
    run.patchPage(index, { reviewStatus: 'pending' })
    void this.#submit({
      eventId,
      identityId,
      clipId,
      contentProjectionDigest,
      resolution: { action: 'advance_no_question', watchCompletion: 'ended' },
      reviewedAt: new Date().toISOString(),
    })
  }

  async #submit(event: WordEvent): Promise<void> {
    const run = this.#run
    this.#failed.delete(event.eventId)
    const haptics = captureHaptics(() => run.inView)
    const feedback = beginGoalFeedback(run.userId, run.spaceId, haptics).catch(() => undefined)
    try {
      await saveLearningEvent(run.spaceId, event)
    } catch (error) {
      if (!run.active) return reportLost(error)
      this.#failed.set(event.eventId, { event, error })
      this.#acknowledge(event.eventId, 'error')
      return run.update({ reviewError: sessionError(error) })
    }
    this.#acknowledge(event.eventId, 'committed')
    if (run.active?.reviewError && this.#failed.size === 0) run.update({ reviewError: undefined })

    const finishFeedback = await feedback
    if (!run.ended) await finishFeedback?.().catch(() => {})
    await run.mastery.refresh().catch(() => {})
    run.pull.continueIfDue()
  }

  #acknowledge(eventId: string, reviewStatus: ReviewStatus): void {
    const run = this.#run
    run.patchPages(
      (page, at) =>
        run.contracts[at]!.eventId === eventId &&
        ['pending', 'error'].includes(page.reviewStatus) && { reviewStatus },
    )
  }
}

function reportLost(error: unknown): void {
  captureFault({ domain: 'state', code: 'review_not_saved', error })
}
