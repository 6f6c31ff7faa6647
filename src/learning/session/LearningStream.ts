/*
 * Turns a learning session into a snapshot for the pager and passes the pager's actions back to
 * the session. Each session change runs `#reconcile`, which reads the session afresh, derives the
 * groups and updates the store. The previous snapshot serves as the cache from which unchanged
 * groups are reused. The stream follows changes only while connected.
 */
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import type { Stop } from '@/lib/state/stateScope'
import type { LearningSession } from './engine/LearningSession'
import type { ContinuationStatus, StreamEntry } from './sessionState'

/** The id of the page, and of its group, that says why a clip can't be shown. */
export const EMPTY_FEED_ENTRY_ID = '__pelto_feed_empty__'

export type StreamGroup = Readonly<{ id: string; ids: readonly string[]; selectedId: string }>

export type LearningStreamSnapshot = Readonly<{
  entries: readonly StreamEntry[]
  groups: readonly StreamGroup[]
  /** Empty while there is no page. */
  selectedId: string
  emptyMessage: string | undefined
  error: Error | undefined
  moreStatus: ContinuationStatus | undefined
  moreError: Error | undefined
}>

const NOTHING: LearningStreamSnapshot = {
  entries: [],
  groups: [],
  selectedId: '',
  emptyMessage: undefined,
  error: undefined,
  moreStatus: undefined,
  moreError: undefined,
}

const EMPTY_GROUP: StreamGroup = {
  id: EMPTY_FEED_ENTRY_ID,
  ids: [EMPTY_FEED_ENTRY_ID],
  selectedId: EMPTY_FEED_ENTRY_ID,
}

/** A session as the pager sees it. What hasn't changed keeps its identity, down to single groups. */
export class LearningStream {
  readonly #session: LearningSession
  readonly #store = createSnapshotStore(NOTHING)

  constructor(session: LearningSession) {
    this.#session = session
    // Field initialisers run before this body, so the store and `getSnapshot`, which `#reconcile`
    // needs, already exist.
    this.#reconcile()
  }

  readonly getSnapshot = this.#store.getSnapshot
  readonly subscribe = this.#store.subscribe

  /** Follows the session until the function that it gives is called. */
  readonly connect = (): Stop => {
    // Catches up with what the session did before this subscription, since no listener of this
    // stream heard it.
    this.#reconcile()
    return this.#session.subscribe(() => this.#reconcile())
  }

  readonly select = (stepId: string) => this.#session.selectStreamEntry(stepId)
  readonly settleCurrent = () => this.#session.settleCurrentPage()
  readonly omitReportedClip = (clipId: string) => this.#session.omitReportedClip(clipId)
  readonly firstFrame = (stepId: string) => this.#session.reportFirstFrame(stepId)
  readonly playbackEnded = (stepId: string) => this.#session.reportPlaybackEnded(stepId)
  readonly setMoving = (moving: boolean) => this.#session.setPlaybackMoving(moving)
  readonly requestMore = () => this.#session.requestStreamEntries()
  readonly requestHorizontal = () => this.#session.requestHorizontalEntries()
  readonly retryMore = () => this.#session.retryStreamEntries()

  readonly selectGroup = (groupId: string): void => {
    const group = this.getSnapshot().groups.find(({ id }) => id === groupId)
    // A row opens on the page it remembers, not on its first. An unknown group id does nothing.
    if (group) this.select(group.selectedId)
  }

  readonly retry = (): void => {
    this.#session.retry()
    this.requestMore()
  }

  #reconcile(): void {
    const session = this.#session.getSnapshot()
    // Outside the active status the pager sees no pages, and no errors either.
    if (session.status !== 'active') return this.#store.update(NOTHING)
    const { pages, viewIndex, feedEmpty } = session
    const stepId = pages[viewIndex]?.step.stepId ?? ''
    // While the feed has an empty message, the selection moves to the page that shows it, though
    // the session's own page still decides where that page stands. A review error takes precedence
    // over a transition error.
    this.#store.update({
      entries: pages,
      groups: this.#groupPages(stepId, feedEmpty),
      selectedId: feedEmpty ? EMPTY_FEED_ENTRY_ID : stepId,
      emptyMessage: feedEmpty,
      error: session.reviewError ?? session.transitionError,
      moreStatus: session.continuationStatus,
      moreError: session.continuationError,
    })
  }

  #groupPages(stepId: string, feedEmpty: string | undefined): readonly StreamGroup[] {
    const groups = this.#session
      .getClipGroups()
      .map(({ id, ids, selectedId }): StreamGroup => ({ id, ids, selectedId }))
    if (feedEmpty) {
      const current = groups.findIndex(({ ids }) => ids.includes(stepId))
      // The message's row goes directly before the current one: if that is at position 2, the
      // message takes 2 and the current row moves to 3. Without a current page the search gives
      // -1, and the message goes to the top.
      groups.splice(Math.max(current, 0), 0, EMPTY_GROUP)
    }
    // The store isn't updated until this method has returned, so this is still the previous list.
    const before = this.getSnapshot().groups
    const reused = groups.map((group, at) => (isSameGroup(group, before[at]) ? before[at]! : group))
    // The lengths must be compared too. When the last row goes, each remaining one equals its
    // predecessor, and the old, longer list would be kept.
    const isSame =
      reused.length === before.length && reused.every((group, at) => group === before[at])
    return isSame ? before : reused
  }
}

/**
 * The match on id also rules out a missing `b`, so the later reads of it are sound. The same `ids`
 * array needs no joining.
 */
const isSameGroup = (a: StreamGroup, b: StreamGroup | undefined) =>
  a.id === b?.id &&
  a.selectedId === b.selectedId &&
  (a.ids === b.ids || a.ids.join() === b.ids.join())
