import { LocalizedError } from '@/lib/errors/errorMessage'
import { asPublicId } from '@/lib/ids/publicIds'
import type { FeedReference } from '../FeedEntry'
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
      let viewIndex = this.#indexOf(reference)
      const page = run.active?.pages[viewIndex]
      if (!page || page.contentWithdrawn) viewIndex = await this.#load(reference, signal)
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

  /** Adds the clip's page unless it is there, and gives its index. */
  async #load(reference: FeedReference, signal: AbortSignal): Promise<number> {
    const run = this.#run
    const held = run.replica && 'items' in run.replica ? run.replica : undefined
    const replica = held ?? (await readFeedInput(feedReplica(run.spaceId)))
    if (!replica) throw new LocalizedError('无法同步学习副本。')
    const entry = await readFeedInput(loadFeedEntry(run.spaceId, reference, replica, signal))
    signal.throwIfAborted()
    run.replica = replica
    const { identityId } = entry.identity
    const found = { identityId, clipId: entry.clip.clipId }
    if (run.active && this.#indexOf(found) < 0) {
      const { mode, daily } = run.active
      const readOnly = !replica.items.some((word) => word.identityId === identityId)
      await run.pageList.append([entry], { mode, daily, readOnly })
      signal.throwIfAborted()
    }
    const index = this.#indexOf(found)
    if (index < 0) throw clipUnavailable() // it was reported meanwhile
    return index
  }

  /** The first page of the clip, or of the word when no clip is named. */
  #indexOf(reference: FeedReference): number {
    const wanted: { identityId?: string; clipId?: string } =
      typeof reference === 'string' ? { clipId: reference } : reference
    const word = asPublicId('idn_', wanted.identityId)
    const clip = asPublicId('clp_', wanted.clipId)
    return this.#run.contracts.findIndex(
      ({ identityId, clipId }) =>
        (wanted.identityId === undefined || identityId === word) && (!clip || clipId === clip),
    )
  }
}
