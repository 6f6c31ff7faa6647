import { learningHorizontalPagination } from '@/learning/content/pagination'
import type { WorkPriority } from '@/lib/work/workScheduler'
import { furtherContract } from '../buildStep'
import type { FeedClip } from '../FeedEntry'
import { readHorizontalClips } from '../sources/readHorizontalClips'
import type { SessionRun } from './SessionRun'

/** Fills the selected word's row with its further clips, before the learner reaches its end. */
export class SidewaysClips {
  readonly #run: SessionRun
  /** By event id. None before the first read, null after the last. */
  readonly #cursors = new Map<string, number | null>()

  constructor(run: SessionRun) {
    this.#run = run
  }

  /** After a failure no cursor is stored, so the next call asks again. */
  prepare(priority: WorkPriority): void {
    const run = this.#run
    const { active, topology } = run
    if (!active || active.feedOpening || active.feedEmpty || !run.inView) return
    const row = topology.groups[topology.positionOf(active.viewIndex)]?.indices
    if (!row) return
    const { eventId, card } = run.contracts[row[0]!]!
    const cursor = this.#cursors.get(eventId)
    const remaining = row.length - row.indexOf(active.viewIndex)
    if (cursor === null) return
    if (cursor !== undefined && remaining > learningHorizontalPagination.loadMoreThreshold) return

    const load = async (signal: AbortSignal) => {
      const page = await readHorizontalClips(run.spaceId, card, cursor, signal)
      this.#cursors.set(eventId, page.cursor)
      await this.#add(eventId, page.clips)
    }
    run.work.defer(`horizontal:${eventId}`, load, priority)
  }

  async #add(eventId: string, found: readonly FeedClip[]): Promise<void> {
    const run = this.#run
    const row = run.contracts.filter((contract) => contract.eventId === eventId)
    const start = run.contracts.findIndex((contract) => contract.eventId === eventId)
    const firstPage = run.active?.pages[start]
    const added = found.filter(({ clipId }) => !row.some((shown) => shown.clipId === clipId))
    if (!firstPage || added.length === 0) return

    const clips = [...row.map(({ card }) => card.clip), ...added]
    run.contracts = run.contracts.map((contract) =>
      contract.eventId === eventId ? { ...contract, card: { ...contract.card, clips } } : contract,
    )
    const contracts = added.map((clip) => furtherContract(run.contracts[start]!, clip))
    run.pageList.insert(start + row.length, contracts, firstPage)
    await run.content.rebind()
    run.media.reconcileSoon()
  }
}
