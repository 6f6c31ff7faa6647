import { replaceEqualDeep } from '@tanstack/react-query'
import { pendingDailyNewTarget } from '@/learning/progress/studyPlanSync'
import { feedDailyPlan, feedReplica } from '../sources/feedReads'
import { readFeedInput } from '../sources/readFeedInput'
import type { SessionRun } from './SessionRun'

const JOB = 'plan'

/** Keeps the words' schedule and the day's plan current while the learner is at the feed. */
export class PlanRefresh {
  readonly #run: SessionRun
  /** The daily goal for which the server has chosen words. It hears of a new one a moment later. */
  #servedTarget: number | undefined

  constructor(run: SessionRun) {
    this.#run = run
  }

  /** Never fails: the plan from before stays, and the next refresh is seconds away. */
  async refresh(): Promise<void> {
    const run = this.#run
    if (!this.#mayRead()) return
    await run.work
      .run(JOB, 'refresh', (signal, leaveLane) => {
        leaveLane() // the feed's state may have to come from the server
        return this.#read(signal)
      })
      .catch(() => {})
    run.pull.continueIfDue()
  }

  cancel(): void {
    this.#run.work.cancel(JOB)
  }

  /** A plan that is read while a review is being saved would count it, or not, by chance. */
  #mayRead(): boolean {
    const { active, wantsWords } = this.#run
    if (!active || !wantsWords || active.masteryPending) return false
    return !active.pages.some(({ reviewStatus }) => ['pending', 'error'].includes(reviewStatus))
  }

  async #read(signal: AbortSignal): Promise<void> {
    const run = this.#run
    if (!this.#mayRead()) return
    const replicaBefore = run.replica
    const replica = await feedReplica(run.spaceId)
    if (!replica) return
    const daily = await readFeedInput(feedDailyPlan(run.spaceId, replica))
    const isTargetSent = (await pendingDailyNewTarget(run.spaceId)) === undefined
    if (signal.aborted || !this.#mayRead() || run.replica !== replicaBefore) return

    run.replica = replica
    run.pageList.omitMetElsewhere(replica.items)
    const known = run.active?.daily
    if (replaceEqualDeep(known, daily) !== known) run.update({ daily })
    if (known && (known.day !== daily.day || known.target !== daily.target)) run.pull.invalidate()
    this.#servedTarget ??= known?.target ?? daily.target
    if (isTargetSent && daily.target !== this.#servedTarget) {
      if (daily.target > this.#servedTarget && this.#newWordsAhead() < daily.remainingNew) {
        run.update({ mode: 'plan', outOfNewWords: false }) // also after an extra batch
        run.pull.refillPlan()
      }
      this.#servedTarget = daily.target
    }
  }

  /** An extra batch may have brought what a raised goal asks for. */
  #newWordsAhead(): number {
    const ahead = new Set<string>()
    const met = new Set<string>()
    for (const page of this.#run.active?.pages ?? []) {
      const isMet = page.watchedToEnd || page.reviewStatus !== 'unreviewed'
      if (page.isNewWord) (isMet ? met : ahead).add(page.step.target.targetId)
    }
    return [...ahead].filter((word) => !met.has(word)).length // met by any of its clips
  }
}
