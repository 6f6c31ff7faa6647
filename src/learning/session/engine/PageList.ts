import type { IdentityState } from '@/learning/progress/identityState'
import { DAILY_READS, invalidateReads } from '@/learning/progress/invalidateReads'
import { errorText } from '@/lib/errors/errorText'
import { encodePublicUuid } from '@/lib/ids/publicIds'
import { isReplicaOpen } from '@/lib/replica/openReplica'
import { debugFail } from '@/lib/telemetry/debugLog'
import { crypto } from '@/platform/crypto'
import { buildStep, expandTargetContracts } from '../buildStep'
import type { FeedEntry } from '../FeedEntry'
import type { TargetContract } from '../LearningStep'
import type { ActiveSession, StreamEntry } from '../sessionState'
import { omitFromLearningFeedFirstPage } from '../sources/firstFeedPage'
import type { SessionRun } from './SessionRun'

type PageFlags = Pick<StreamEntry, 'readOnly' | 'reviewStatus' | 'isNewWord'>
type Batch = Pick<ActiveSession, 'mode' | 'daily'> & { readOnly?: boolean }

/** The list of pages: which there are, and which of them is selected. */
export class PageList {
  readonly #run: SessionRun
  /** Also those of pages that are gone. */
  readonly #givenClips = new Set<string>()

  constructor(run: SessionRun) {
    this.#run = run
  }

  /** What the learner has been given already, and shouldn't be sent again. */
  given() {
    const { active, contracts } = this.#run
    // A word that is done with may come again.
    const isDone = (_: unknown, at: number) =>
      ['committed', 'skipped'].includes(active?.pages[at]?.reviewStatus ?? '')
    const done = new Set(contracts.filter(isDone).map(({ eventId }) => eventId))
    const open = contracts.filter(({ eventId }) => !done.has(eventId))
    return {
      issuedClipIds: [...this.#givenClips],
      issuedIdentityIds: open.map(({ identityId }) => identityId),
    }
  }

  indexOf(stepId: string): number {
    return this.#run.active?.pages.findIndex(({ step }) => step.stepId === stepId) ?? -1
  }

  /** Adds a row for each word, and resolves once their content is bound. The first opens the feed. */
  async append(
    entries: readonly FeedEntry[],
    { readOnly = false, ...batch }: Batch,
  ): Promise<void> {
    const run = this.#run
    if (run.ended) return
    const words = entries.map((entry) => buildStep(entry, newEventId()))
    const contracts = words.flatMap(expandTargetContracts)
    const [first] = contracts
    const opensFeed = first && !run.active
    if (opensFeed) run.startup.prepare(first)
    for (const { clipId } of words) this.#givenClips.add(clipId)

    // The first pages come with their content, or the whole feed is drawn twice before it plays.
    const opensEarly = opensFeed && !isReplicaOpen()
    const cached = opensFeed && !opensEarly ? await run.content.read(contracts) : undefined
    if (run.ended) return

    const feed = run.active ?? emptyFeed(first?.eventId)
    const added = contracts.map((page) => ({
      ...newPage(page, {
        readOnly,
        reviewStatus: 'unreviewed',
        isNewWord: page.card.identity.phase === 'new',
      }),
      ...(opensEarly && AS_LAST_SEEN),
    }))
    run.contracts = [...run.contracts, ...contracts]
    const pages = [...feed.pages, ...added]
    run.publish({ ...feed, ...batch, pages: cached ? run.content.bind(pages, cached) : pages })
    if (opensFeed) run.media.reconcile()
    if (opensEarly) await this.#correct()
    else if (!cached) await run.content.rebind()
    run.media.reconcileSoon()
  }

  /**
   * For pages that were there before the replica. What has been withdrawn since is taken away. When
   * that is everything, the feed is back at its start.
   */
  async #correct(): Promise<void> {
    const run = this.#run
    try {
      await run.content.rebind()
    } catch (error) {
      return debugFail('content', 'early feed not corrected', { reason: errorText(error) })
    }
    const pages = run.active?.pages ?? []
    if (pages.every(({ contentWithdrawn }) => contentWithdrawn)) {
      run.contracts = []
      return run.publish({ status: 'starting' })
    }
    for (const { step, contentWithdrawn } of pages) {
      if (contentWithdrawn) this.omitClip(step.clip.clipId)
    }
  }

  /** Puts pages in before the one at an index. The selected page stays selected. */
  insert(index: number, contracts: readonly TargetContract[], flags: PageFlags): void {
    const run = this.#run
    if (!run.active) return
    const { pages, viewIndex } = run.active
    const insertInto = <T>(list: readonly T[], added: readonly T[]) => [
      ...list.slice(0, index),
      ...added,
      ...list.slice(index),
    ]
    run.contracts = insertInto(run.contracts, contracts)
    run.update({
      pages: insertInto(
        pages,
        contracts.map((contract) => newPage(contract, flags)),
      ),
      viewIndex: viewIndex < index ? viewIndex : viewIndex + contracts.length,
      batchStartIndex: shifted(run.active.batchStartIndex, { index, by: contracts.length }),
    })
  }

  selectStep(stepId: string): void {
    const index = this.indexOf(stepId)
    if (index < 0) return
    if (this.#run.active?.feedEmpty) this.show({ viewIndex: index, feedEmpty: undefined })
    else this.select(index)
  }

  /** Moves on to a page as the learner does, which may review the one that is left. */
  select(index: number): boolean {
    const run = this.#run
    const next = run.contracts[index]
    const from = run.active?.viewIndex
    if (!next || from === undefined || index === from) return false
    this.#givenClips.add(next.clipId)
    if (index > from && next.eventId !== run.contracts[from]?.eventId) run.reviews.settle()
    this.show({ viewIndex: index })
    return true
  }

  /** Publishes another view of the feed, and gets ready what lies around it. Nothing is reviewed. */
  show(change: Partial<ActiveSession>): void {
    const run = this.#run
    run.update(change)
    run.media.reconcileSoon()
    run.pull.continueIfDue()
  }

  omitClip(clipId: string): void {
    this.#keep(({ step }) => step.clip.clipId !== clipId)
  }

  /** New words that the learner has met on another device aren't new any more, and needn't come. */
  omitMetElsewhere(words: readonly IdentityState[]): void {
    const run = this.#run
    const met = new Set(words.filter(({ phase }) => phase !== 'new').map((word) => word.identityId))
    const pages = run.active?.pages ?? []
    const isUnmet = (at: number) => {
      const { isNewWord, watchedToEnd, reviewStatus } = pages[at]!
      return isNewWord && !watchedToEnd && reviewStatus === 'unreviewed'
    }
    const gone = run.topology.groups
      .filter(({ indices }) => met.has(run.contracts[indices[0]!]!.identityId))
      .flatMap(({ indices }) => (indices.every(isUnmet) ? indices : []))
    const identities = new Set(gone.map((at) => run.contracts[at]!.identityId))
    if (gone.length === 0) return
    run.patchPages((_, at) => gone.includes(at) && { isNewWord: false })
    identities.forEach((word) => this.omitReviewed(word))
    omitFromLearningFeedFirstPage(run.spaceId, identities) // or the next start would begin with them
    invalidateReads({ anywhere: DAILY_READS }) // they were counted without those words
  }

  /** A due word needn't come any more once it was reviewed elsewhere. */
  omitReviewed(identityId: string): void {
    const { active, contracts, topology } = this.#run
    if (!active) return
    const isUnmet = (index: number) => {
      const { isNewWord, watchedToEnd, reviewStatus } = active.pages[index]!
      return !isNewWord && !watchedToEnd && reviewStatus === 'unreviewed'
    }
    const ahead = topology.groups.slice(topology.positionOf(active.viewIndex) + 1)
    const omitted = ahead
      .map(({ indices }) => indices)
      .filter((row) => contracts[row[0]!]?.identityId === identityId && row.every(isUnmet))
      .flat()
    this.#keep((_, index) => !omitted.includes(index))
  }

  #keep(isWanted: (page: StreamEntry, index: number) => boolean): void {
    const run = this.#run
    if (!run.active) return
    const { pages, viewIndex, batchStartIndex } = run.active
    const isKept = (_: unknown, index: number) => isWanted(pages[index]!, index)
    const keptBefore = (index: number) => pages.slice(0, index).filter(isKept).length
    const kept = pages.filter(isKept)
    if (kept.length === pages.length) return
    run.contracts = run.contracts.filter(isKept)
    this.show({
      pages: kept,
      viewIndex: Math.max(0, Math.min(keptBefore(viewIndex), kept.length - 1)),
      batchStartIndex: keptBefore(batchStartIndex),
    })
  }
}

export const emptyFeed = (sessionId = crypto.randomUuid()): ActiveSession => ({
  status: 'active',
  sessionId,
  pages: [],
  viewIndex: 0,
  mode: 'plan',
  extraBatchIndex: 0,
  batchStartIndex: 0,
})

const newEventId = () => encodePublicUuid('rev_', crypto.randomUuid())

const shifted = (position: number, { index, by }: { index: number; by: number }) =>
  position < index ? position : position + by

/** As binding leaves a page whose content is whole. */
const AS_LAST_SEEN = {
  staleResources: [],
  contentUnavailable: false,
  contentPending: false,
  contentWithdrawn: false,
} satisfies Partial<StreamEntry>

/** Unavailable until its content is bound. */
const newPage = ({ step, card }: TargetContract, flags: PageFlags): StreamEntry => ({
  step,
  material: card.clip.material,
  contentUnavailable: true,
  mediaStatus: 'idle',
  playerReady: false,
  firstFrameReady: false,
  watchedToEnd: false,
  isNewWord: flags.isNewWord,
  readOnly: flags.readOnly,
  reviewStatus: flags.reviewStatus,
})
