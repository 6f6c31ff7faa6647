/*
 * Loads further example clips for recall questions, page by page, and publishes them in a snapshot
 * store under the task id. Loads run only between `start` and the call of the function it returns,
 * and at most one at a time for each question. Each page is merged into the question's pool
 * without repeating clips.
 */
import type { FeedClip } from '@/learning/session/FeedEntry'
import { readHorizontalClips } from '@/learning/session/sources/readHorizontalClips'
import { errorText } from '@/lib/errors/errorText'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { debugLog } from '@/lib/telemetry/debugLog'
import type { RecallItem } from '../recallItem'

export type RecallExtraClipPool = {
  clips: readonly FeedClip[]
  /** The cursor of the next page. Null when there is none. */
  cursor: number | null
  /** The first page has come, or has failed: it isn't asked for again. */
  fetched: boolean
  loading: boolean
}

export type ExtraClipsByTask = Readonly<Record<string, RecallExtraClipPool | undefined>>

/**
 * Stands in for a question without a pool, so that readers needn't treat it apart.
 */
const UNASKED: RecallExtraClipPool = { clips: [], cursor: null, fetched: false, loading: false }

/** Further examples of the words of one round, by question. */
export class RecallExtraClips {
  readonly #spaceId: string
  readonly #store = createSnapshotStore<ExtraClipsByTask>({})
  #lifetime: AbortSignal | undefined

  readonly getSnapshot = this.#store.getSnapshot
  readonly subscribe = this.#store.subscribe

  constructor(spaceId: string) {
    this.#spaceId = spaceId
  }

  /** The returned function aborts every load. */
  start(): () => void {
    // Each start brings a new signal, since an aborted one can't be used again.
    const lifetime = new AbortController()
    this.#lifetime = lifetime.signal
    return () => lifetime.abort()
  }

  loadFirstPage(item: RecallItem): void {
    if (!this.#poolOf(item).fetched) void this.#load(item)
  }

  /**
   * A null cursor means either that nothing was asked yet or that the pages have ended.
   * `loadFirstPage` tells these apart by `fetched` and does nothing in the second case.
   */
  loadNextPage(item: RecallItem): void {
    const { cursor } = this.#poolOf(item)
    if (cursor === null) this.loadFirstPage(item)
    else void this.#load(item, cursor)
  }

  async #load(item: RecallItem, cursor?: number): Promise<void> {
    const signal = this.#lifetime
    // Taken before the wait and still current after it, because the `loading` check keeps out a
    // second load of the same question. Its `loading` is false, so each later publish also ends
    // the loading state.
    const pool = this.#poolOf(item)
    if (!signal || signal.aborted || pool.loading) return
    const publish = (change: Partial<RecallExtraClipPool>) =>
      this.#store.update({ [item.task.id]: { ...pool, ...change } })

    publish({ loading: true })
    try {
      const page = await readHorizontalClips(this.#spaceId, item.card, cursor, signal)
      // The question's own clip counts as listed. With A in the question and B in the pool, a page
      // of A, B and C adds only C.
      const listed = new Set([item.card.clip, ...pool.clips].map(({ clipId }) => clipId))
      const added = page.clips.filter(({ clipId }) => !listed.has(clipId))
      publish({ clips: [...pool.clips, ...added], cursor: page.cursor, fetched: true })
    } catch (error) {
      if (!signal.aborted) debugLog('recall', 'extra clips failed', { reason: errorText(error) })
      // A real failure counts as fetched, so the first page isn't asked for again, but clips and
      // cursor remain and a later page can be retried. An aborted load leaves `fetched` false, so
      // it can be asked for after the next start.
      publish({ fetched: !signal.aborted })
    }
  }

  #poolOf({ task }: RecallItem): RecallExtraClipPool {
    return this.getSnapshot()[task.id] ?? UNASKED
  }
}
