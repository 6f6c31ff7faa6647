import { manualMasteryIds, setManualMastery } from '@/learning/study/commands/manualMastery'
import { asUuid } from '@/lib/ids/publicIds'
import { captureProduct } from '@/lib/reporting/productEvents'
import { clipProductContext } from '../feedObservation'
import type { TargetContract } from '../LearningStep'
import type { SessionRun } from './SessionRun'

/** Words that the learner marks as known, here or anywhere else, need no review. */
export class Mastery {
  readonly #run: SessionRun
  readonly #beingMarked = new Set<string>()

  constructor(run: SessionRun) {
    this.#run = run
  }

  /** From the press until the word's pages are skipped. The learner may swipe on meanwhile. */
  isBeingMarked(eventId: string): boolean {
    return this.#beingMarked.has(eventId)
  }

  /** Marks the word of the selected page. A failed write reaches the caller. */
  async confirm(stepId: string, feedback: () => Promise<unknown>): Promise<void> {
    const run = this.#run
    if (!run.active || run.active.masteryPending) return
    const { pages, viewIndex } = run.active
    const page = pages[viewIndex]
    const contract = run.contracts[viewIndex]
    if (!contract || page?.step.stepId !== stepId) return
    if (page.reviewStatus !== 'unreviewed' || page.contentWithdrawn) return

    const { eventId } = contract
    this.#beingMarked.add(eventId)
    if (run.active.mode === 'plan') run.pull.awaitReplacement()
    const end = () => {
      this.#beingMarked.delete(eventId)
      run.reviews.markEnded(eventId)
    }
    try {
      await this.#mark(contract, feedback)
    } catch (error) {
      end()
      throw error
    }
    // The mark is made, so the press is over. If this fails, the word stays as it is: ended, it would
    // count as learned, too.
    void this.refresh().then(end, () => {})
  }

  async #mark(contract: TargetContract, feedback: () => Promise<unknown>): Promise<void> {
    const run = this.#run
    run.update({ masteryPending: true })
    try {
      const context = clipProductContext(contract.clipId)
      await setManualMastery(run.spaceId, contract.identityId, true).catch((error: unknown) => {
        run.pull.endReplacementWait()
        throw error
      })
      if (run.ended) return
      captureProduct('target_known_confirmed', context)
      await feedback().catch(() => {})
    } finally {
      run.update({ masteryPending: false })
    }
  }

  /** Marked words make room in the day's plan, once the server has heard of them. */
  markUploaded(): void {
    const { active, pull } = this.#run
    if (active?.mode === 'plan') pull.refillPlan()
  }

  async refresh(): Promise<void> {
    const run = this.#run
    if (!run.active || run.active.masteryPending) return
    const mastered = await manualMasteryIds(run.spaceId)
    if (!run.active) return

    const takenBack = new Set<string>()
    let isOnFeed = false
    run.patchPages(({ readOnly, reviewStatus }, at) => {
      const { identityId, eventId } = run.contracts[at]!
      const isKnown = mastered.has(asUuid('idn_', identityId) ?? '')
      if (readOnly || reviewStatus !== (isKnown ? 'unreviewed' : 'skipped')) return false
      isOnFeed = true
      if (!isKnown) takenBack.add(eventId)
      return { reviewStatus: isKnown ? 'skipped' : 'unreviewed' }
    })
    for (const eventId of takenBack) run.reviews.markEnded(eventId)

    const signature = [...mastered].sort().join(':')
    const before = run.surroundings.masterySignature
    run.surroundings.masterySignature = signature
    // The first read mostly finds words that the server knew of when it chose the feed's.
    const isNews = before === undefined ? isOnFeed : signature !== before
    if (isNews) run.pull.invalidate()
    await run.plan.refresh()
  }
}
