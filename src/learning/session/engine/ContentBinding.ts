import type { StoredClip } from '@/learning/content/loadCachedClipMaterials'
import { LocalizedError } from '@/lib/errors/errorMessage'
import type { TargetContract } from '../LearningStep'
import type { StreamEntry } from '../sessionState'
import {
  feedContentProjection,
  feedContentRecovery,
  feedContentVersions,
} from '../sources/feedReads'
import { bindPage } from './bindPage'
import { sessionError } from './sessionError'
import type { SessionRun } from './SessionRun'

const JOB = 'content'
const NEARBY_PAGES = 4

/** Keeps every page on the content that the cache holds, and fetches what is missing nearby. */
export class ContentBinding {
  readonly #run: SessionRun
  #last: Promise<void> = Promise.resolve()
  /** The binding that waits for its turn. It serves all who ask until it begins to read. */
  #next: Promise<void> | undefined
  #loading = false
  /** By step id: the version that its page was last bound to. */
  readonly #bound = new Map<string, string>()

  constructor(run: SessionRun) {
    this.#run = run
  }

  /** Resolves once the pages show what the cache held at the call, or later. */
  rebind(): Promise<void> {
    if (this.#next) return this.#next
    const bind = () => {
      this.#next = undefined
      return this.#bindAnew()
    }
    return (this.#last = this.#next = this.#last.then(bind, bind))
  }

  /** One batch after the other. A page that failed isn't taken again, which ends the round. */
  loadMissing(): void {
    const run = this.#run
    const clipIds = this.#loading ? [] : this.#missingClips()
    if (clipIds.length === 0) return
    this.#loading = true
    void run.work
      .run(JOB, 'current', (signal) => this.#load(clipIds, signal))
      .catch(() => {})
      .then(() => {
        this.#loading = false
        this.loadMissing()
      })
  }

  cancelLoad(): void {
    this.#run.work.cancel(JOB)
  }

  /** Fetches again what failed with an error that is accepted. */
  retry(accept: (error: Error) => boolean = () => true): void {
    this.#run.patchPages(
      ({ contentError, contentWithdrawn }) =>
        !!contentError && !contentWithdrawn && accept(contentError) && { contentError: undefined },
    )
    this.loadMissing()
  }

  /** What the cache holds of these clips. */
  read(contracts: readonly TargetContract[]): Promise<ReadonlyMap<string, StoredClip>> {
    return feedContentProjection(this.#run.spaceId, clipsOf(contracts))
  }

  /** The pages with this content, for the caller to publish. The same list when nothing changes. */
  bind(before: readonly StreamEntry[], cached: ReadonlyMap<string, StoredClip>) {
    const run = this.#run
    const pages = run.contracts.map((contract, index) => {
      const page = before[index]!
      const { stepId } = page.step
      const clip = cached.get(contract.clipId)
      if (!clip || clip.version === this.#bound.get(stepId)) return page
      this.#bound.set(stepId, clip.version)
      return bindPage(page, contract, clip)
    })
    if (pages.every((page, index) => page === before[index])) return before
    // A review names the content that the learner saw.
    run.contracts = run.contracts.map((contract, index) => ({
      ...contract,
      contentProjectionDigest: pages[index]!.material.contentProjectionDigest,
    }))
    return pages
  }

  async #bindAnew(): Promise<void> {
    const run = this.#run
    if (!run.active) return
    // Each swipe stores a few clips, and a feed has hundreds of pages: only the changed ones are read.
    const stored = await feedContentVersions(run.spaceId, clipsOf(run.contracts))
    const changed = run.contracts.filter(
      ({ clipId, step }) => stored.get(clipId)?.version !== this.#bound.get(step.stepId),
    )
    if (changed.length === 0) return this.loadMissing()
    const cached = await this.read(changed)
    if (!run.active) return
    const pages = this.bind(run.active.pages, cached)
    if (pages !== run.active.pages) {
      run.update({ pages })
      run.media.reconcileSoon()
    }
    this.loadMissing()
  }

  #missingClips(): string[] {
    const { active, inView, topology, surroundings } = this.#run
    if (!active || active.feedOpening || !inView) return []
    const nearby = topology.nearby(surroundings.memoryConstrained ? 0 : NEARBY_PAGES)
    const missing = [active.viewIndex, ...nearby]
      .flatMap((index) => active.pages[index] ?? [])
      .filter((page) => lacksContent(page) && !page.contentError)
    return [...new Set(missing.map(({ step }) => step.clip.clipId))]
  }

  async #load(clipIds: readonly string[], signal: AbortSignal): Promise<void> {
    const run = this.#run
    let contentError: Error = new LocalizedError('无法加载视频，请重试。')
    try {
      await feedContentRecovery(run.spaceId, clipIds, signal)
      await this.rebind()
    } catch (error) {
      contentError = sessionError(error)
    }
    if (signal.aborted) return
    run.patchPages(
      (page) => lacksContent(page) && clipIds.includes(page.step.clip.clipId) && { contentError },
    )
  }
}

const clipsOf = (contracts: readonly TargetContract[]) => [
  ...new Set(contracts.map(({ clipId }) => clipId)),
]

const lacksContent = (page: StreamEntry) =>
  (page.contentUnavailable || page.contentPending === true) && !page.contentWithdrawn
