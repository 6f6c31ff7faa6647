import { guestHorizontalPagination } from '@/learning/content/pagination'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import {
  clipOrFirst,
  rowIndexOf,
  rowOf,
  selectedClipOf,
  withMoreClips,
  withRefreshedRows,
  withRenewedClips,
  withRow,
  withSelection,
  withSettledRow,
} from './guestFeedState'
import type { GuestFeedState, GuestRow } from './guestFeedState'
import { prepareGuestMedia } from './guestMedia'
import { GUEST_FRESH_MS, guestPage, loadGuestRows } from './guestReads'
import type { ClipPageAddress, Guest } from './guestReads'
import type { GuestStore } from './guestStore'

export type GuestFeedSnapshot = { state?: GuestFeedState; saveFailure?: Error }

/** Two passes ahead, so that one that fails leaves time for another. */
const RENEWAL_LEAD_MS = 2 * GUEST_FRESH_MS

/** What fails in the background is tried again by whatever started it. */
const ignore = () => {}

/** Holds a guest's feed, follows the selection, and loads what lies ahead of it. */
export class GuestFeed {
  readonly #snapshot = createSnapshotStore<GuestFeedSnapshot>({})
  readonly #store: GuestStore
  #supportLanguage = ''
  #lastResult: GuestFeedState | undefined
  /** A selection that waits for its media goes ahead only while this hasn't changed. */
  #generation = 0
  #selectionLoad: AbortController | undefined

  readonly subscribe = this.#snapshot.subscribe
  readonly getSnapshot = this.#snapshot.getSnapshot

  constructor(store: GuestStore) {
    this.#store = store
  }

  setSupportLanguage(language: string): void {
    this.#supportLanguage = language
  }

  /** Takes a result of the vertical read. Returns what aborts the load of the row after its selection. */
  receive(result: GuestFeedState, { visible }: { visible: boolean }): () => void {
    const { state } = this.getSnapshot()
    const previous = this.#lastResult
    this.#lastResult = result
    if (state?.token !== result.token) this.#snapshot.update({ state: result })
    else {
      const isNew = ({ targetId }: GuestRow) => !!previous && !rowOf(previous, targetId)
      this.#snapshot.update({ state: withRefreshedRows(state, result.rows, isNew) })
      const added = result.rows.find(isNew)
      if (added && visible) this.#loadWithMedia(result.token, added).catch(ignore)
    }
    const load = new AbortController()
    const next = rowIndexOf(result, result.selectedId) + 1
    this.#loadRows(result, [next], load.signal).catch(ignore)
    return () => load.abort()
  }

  select(targetId: string, clipId?: string): void {
    this.dropWaitingSelection()
    const { state } = this.getSnapshot()
    const row = state && rowOf(state, targetId)
    if (!state || !row) return
    const selecting = row.needsMedia
      ? this.#selectWithMedia(state.token, row, clipId)
      : this.#moveTo(state, row, clipId ?? state.selectedClips[targetId])
    selecting.catch(ignore)
  }

  dropWaitingSelection(): void {
    this.#generation += 1
  }

  /** Reads on when few clips are left behind the selected one. */
  loadMoreClips(): void {
    const { state } = this.getSnapshot()
    const row = state && rowOf(state, state.selectedId)
    if (!state || !row?.clips || !row.nextCursor) return
    const { targetId, clips, nextCursor: after } = row
    const left = clips.length - clips.findIndex((clip) => clip === selectedClipOf(state, row))
    if (left > guestHorizontalPagination.loadMoreThreshold) return
    guestPage(this.#guest(state.token), { targetId, after }).then(
      (page) => this.#changeRow(state.token, targetId, (now) => withMoreClips(now, after, page)),
      ignore,
    )
  }

  renewSoon(): void {
    const limit = Date.now() + RENEWAL_LEAD_MS
    for (const { targetId, clips } of this.getSnapshot().state?.rows ?? []) {
      const ending = clips?.filter(({ playback }) => playback?.view && playback.expiresAt <= limit)
      const pages = new Set(ending?.map(({ pageAfter }) => pageAfter))
      for (const after of pages) this.renewPage({ targetId, after })
    }
  }

  renewPage(address: ClipPageAddress): void {
    const token = this.getSnapshot().state?.token
    if (!token) return
    guestPage(this.#guest(token), address, { force: true }).then(
      (page) => this.#changeRow(token, address.targetId, (row) => withRenewedClips(row, page)),
      ignore,
    )
  }

  /** Aborts running loads and queued selections, so that none of them moves the selection later. */
  stop(): void {
    this.dropWaitingSelection()
    this.#selectionLoad?.abort()
  }

  reset(): void {
    this.stop()
    this.#snapshot.update({ state: undefined, saveFailure: undefined })
  }

  async #moveTo(before: GuestFeedState, row: GuestRow, clipId: string | undefined): Promise<void> {
    const { targetId } = row
    const state = withSelection(before, targetId, clipId)
    this.#snapshot.update({ state })
    this.loadMoreClips()
    this.#selectionLoad?.abort()
    const { signal } = (this.#selectionLoad = new AbortController())

    const index = rowIndexOf(state, targetId)
    if (state.rows.slice(index, index + 2).some(({ clips }) => !clips)) {
      await this.#loadRows(state, [index, index + 1], signal)
      if (signal.aborted) return
      this.#change(state.token, (now) => withClipSelected(now, targetId, clipId))
    }
    await this.#saveSelection()
  }

  async #selectWithMedia(token: string, row: GuestRow, clipId: string | undefined): Promise<void> {
    const generation = this.#generation
    const { page, clip } = await this.#loadWithMedia(token, row, clipId)
    if (generation !== this.#generation) return
    const ready = { ...row, ...page, error: null, needsMedia: false }
    this.#changeRow(token, row.targetId, () => ready)
    this.select(row.targetId, clip?.clipId)
  }

  async #loadWithMedia(token: string, { targetId }: GuestRow, clipId?: string) {
    const page = await guestPage(this.#guest(token), { targetId })
    const clip = clipOrFirst(page, clipId)
    if (clip) await prepareGuestMedia(token, clip)
    return { page, clip }
  }

  #loadRows({ token, rows }: GuestFeedState, positions: number[], signal: AbortSignal) {
    const onRow = (row: GuestRow) => this.#change(token, (now) => withSettledRow(now, row))
    return loadGuestRows(this.#guest(token), rows, { positions, signal, onRow })
  }

  async #saveSelection(): Promise<void> {
    const { state } = this.getSnapshot()
    const clip = state && selectedClipOf(state, rowOf(state, state.selectedId))
    if (!state || !clip) return
    try {
      const { token, selectedId } = state
      await this.#store.save({ token, selectedId, selectedClipId: clip.clipId })
    } catch (cause) {
      const saveFailure =
        cause instanceof Error ? cause : new LocalizedError('无法保存本机选择记录。', { cause })
      this.#snapshot.update({ saveFailure })
    }
  }

  #changeRow(token: string, targetId: string, change: (row: GuestRow) => GuestRow): void {
    this.#change(token, (state) => withRow(state, targetId, change))
  }

  /** What was read for one guest never gets into the feed of another. */
  #change(token: string, change: (state: GuestFeedState) => GuestFeedState): void {
    const { state } = this.getSnapshot()
    if (state?.token === token) this.#snapshot.update({ state: change(state) })
  }

  #guest(token: string): Guest {
    return { token, supportLanguage: this.#supportLanguage }
  }
}

function withClipSelected(state: GuestFeedState, targetId: string, clipId: string | undefined) {
  const clip = clipOrFirst(rowOf(state, targetId), clipId)
  return clip
    ? { ...state, selectedClips: { ...state.selectedClips, [targetId]: clip.clipId } }
    : state
}
