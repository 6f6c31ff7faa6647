import type { LearningReplica } from '@/learning/progress/learningReplica'
import { LocalizedError } from '@/lib/errors/errorMessage'
import type { FeedClip, FeedEntry, FeedReference } from '../FeedEntry'
import { asPublicId } from '@/lib/ids/publicIds'
import { clipIdFromReference } from '../sources/clipIdFromReference'
import { feedReplica } from '../sources/feedReads'
import { clipUnavailable, FeedUnavailableError, loadFeedEntry } from '../sources/loadFeedEntry'
import { readFeedInput } from '../sources/readFeedInput'
import { sessionError } from './sessionError'
import type { SessionRun } from './SessionRun'

/** Opens the feed at a clip or a word that the learner asked for. Only the last request counts. */
export class FeedOpening {
  readonly #run: SessionRun
  #abort: AbortController | undefined
  /** What failed to open and is worth another try. A link that can't be read never is. */
  #retryable: FeedReference | undefined

  constructor(run: SessionRun) {
    this.#run = run
  }

  async open(given: FeedReference): Promise<void> {
    const run = this.#run
    this.#abort?.abort()
    const { signal } = (this.#abort = new AbortController())
    this.#retryable = undefined
    run.update({ feedOpening: true, transitionError: undefined, feedEmpty: undefined })
    run.startup.stop()
    run.content.cancelLoad()
    run.pull.cancelPending()
    run.media.reconcileSoon()

    // The screen shows that it is waiting before the work begins.
    await new Promise((resolve) => setTimeout(resolve))
    try {
      signal.throwIfAborted()
      const reference = typeof given === 'string' ? clipIdFromReference(given) : given
      this.#retryable = reference
      const shown = this.#pageOf(reference)
      if (shown >= 0) return run.pageList.show({ viewIndex: shown, feedOpening: false })
      const held = run.replica && 'items' in run.replica ? run.replica : undefined
      const replica = held ?? (await readFeedInput(feedReplica(run.spaceId)))
      if (!replica) throw new LocalizedError('无法同步学习副本。')
      const entry = await readFeedInput(loadFeedEntry(run.spaceId, reference, replica, signal))
      signal.throwIfAborted()
      run.replica = replica
      await this.#place(entry, replica)
      signal.throwIfAborted()
      const viewIndex = this.#indexOf(entry)
      if (viewIndex < 0) throw clipUnavailable() // it was reported meanwhile
      run.pageList.show({ viewIndex, feedOpening: false })
    } catch (error) {
      if (signal.aborted) return
      if (error instanceof FeedUnavailableError) this.#leave(error.message)
      else run.update({ transitionError: sessionError(error) })
    }
  }

  /** Opens again what failed to open, if that may help. */
  retry(restart: () => void): void {
    if (this.#retryable) void this.open(this.#retryable)
    else this.giveUp(restart)
  }

  /** Gives the learner their feed back, or starts one. */
  giveUp(restart: () => void): void {
    this.#abort?.abort()
    if (this.#run.active?.pages.length) this.#leave()
    else restart() // a feed without pages would say that the day's words are done
  }

  stop(): void {
    this.#abort?.abort()
  }

  #leave(feedEmpty?: string): void {
    this.#run.pageList.show({ feedOpening: false, transitionError: undefined, feedEmpty })
    this.#run.pull.retry()
  }

  /** The page that the feed has for it already. It needs no server. */
  #pageOf(reference: FeedReference): number {
    const { contracts, active } = this.#run
    const [identity, clip] =
      typeof reference === 'string'
        ? [undefined, reference]
        : [asPublicId('idn_', reference.identityId), asPublicId('clp_', reference.clipId)]
    return contracts.findIndex(
      ({ identityId, clipId }, at) =>
        (identity === undefined || identityId === identity) &&
        (!clip || clipId === clip) &&
        !active?.pages[at]?.contentWithdrawn,
    )
  }

  #indexOf({ identity, clip }: FeedEntry): number {
    return this.#run.contracts.findIndex(
      ({ identityId, clipId }) => identityId === identity.identityId && clipId === clip.clipId,
    )
  }

  async #place(entry: FeedEntry & { clips: readonly FeedClip[] }, replica: LearningReplica) {
    const run = this.#run
    if (!run.active) return
    if (this.#indexOf(entry) < 0) {
      const { mode, daily } = run.active
      const readOnly = !replica.items.some((word) => word.identityId === entry.identity.identityId)
      return run.pageList.append([entry], { mode, daily, readOnly })
    }
    // Pages from the server's feed don't know which clips the learner has saved. The entry does.
    run.patchPages(({ step, material }) => {
      const known = entry.clips.find(({ clipId }) => clipId === step.clip.clipId)
      const isClipSaved = known?.material.isClipSaved ?? material.isClipSaved
      if (isClipSaved === step.isClipSaved && isClipSaved === material.isClipSaved) return false
      return { step: { ...step, isClipSaved }, material: { ...material, isClipSaved } }
    })
  }
}
