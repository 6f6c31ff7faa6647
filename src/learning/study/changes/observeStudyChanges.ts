/*
 * Gathers study changes for a short while, then walks the query cache once for the whole batch.
 * Receiving a change cancels the local fetches it makes outdated and queues it; a timer then
 * starts a drain, which patches what it can and invalidates the rest. The status goes from idle to
 * waiting to draining and back, so two drains don't overlap. A change that arrives during a drain
 * makes that batch stale, and both are merged for another round.
 */
import type { Query, QueryClient } from '@tanstack/react-query'
import { errorText } from '@/lib/errors/errorText'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { invalidateWebAccountSnapshotViews } from '@/lib/query/webAccountSnapshot'
import { subscribeStudyChanges, type StudyChange } from '@/lib/replica/studyChanges'
import type { Stop } from '@/lib/state/stateScope'
import { debugLog, type DebugFields } from '@/lib/telemetry/debugLog'
import { captureFault } from '@/lib/telemetry/monitoring'
import { mergeStudyChange } from './mergeStudyChange'
import { concernsSpace, StudyProjection } from './StudyProjection'
import { studyScopeOf } from './studyScopeOf'

/** Keeps the cached study queries in step with changes on this device, a few at a time. */
export function observeStudyChanges(client: QueryClient): Stop {
  const stream = new StudyChangeStream(client)
  const unsubscribe = subscribeStudyChanges((change) => stream.receive(change))
  debugLog('study_flow', 'bridge_attached')
  return () => {
    unsubscribe()
    stream.detach()
    debugLog('study_flow', 'bridge_detached')
  }
}

class StudyChangeStream {
  readonly #client: QueryClient
  /** Their fetches were cancelled, so they have to run again whatever the change turns out to be. */
  readonly #interrupted = new Set<Query>()
  #queue: readonly StudyChange[] = []
  #status: 'idle' | 'waiting' | 'draining' | 'detached' = 'idle'
  /**
   * Goes up with each change. A drain that started at 3 and finds 4 knows that it was overtaken.
   */
  #received = 0
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(client: QueryClient) {
    this.#client = client
  }

  receive(change: StudyChange): void {
    // What was read before the change must not land after it.
    for (const query of this.#client.getQueryCache().findAll({ fetchStatus: 'fetching' })) {
      const scope = studyScopeOf(query)
      if (!scope || scope.remote || !concernsSpace(change, scope.space)) continue
      this.#interrupted.add(query)
      // Reverting restores the state from before the fetch, so data that was already cached stays
      // available until the query runs again.
      void query.cancel({ revert: true })
    }
    tracerOf([change])('bridge_received', { kind: change.kind })
    this.#queue = mergeStudyChange(this.#queue, change)
    this.#received += 1
    // While waiting, the timer isn't restarted, so a steady flow of changes can't put off the
    // batch. While draining, the drain itself arranges the next round.
    if (this.#status === 'idle') this.#wait()
  }

  detach(): void {
    this.#status = 'detached'
    clearTimeout(this.#timer)
  }

  #wait(): void {
    this.#status = 'waiting'
    this.#timer = setTimeout(() => void this.#drain(), cachePolicy.study.changeBatchMs)
  }

  async #drain(): Promise<void> {
    const batch = this.#queue
    const received = this.#received
    const isAttached = () => this.#status !== 'detached'
    const isCurrent = () => isAttached() && this.#received === received
    // Emptied before the first await, so that changes arriving during the drain collect separately
    // from the batch.
    this.#queue = []
    this.#status = 'draining'
    try {
      await this.#project(batch, isCurrent)
    } catch (error) {
      report(error, batch)
      // After a failure it is unknown which queries were dealt with, so all study queries are
      // refreshed.
      if (isAttached()) this.#refresh((query) => studyScopeOf(query) !== undefined)
    }
    // Detaching is final: without this check the next line would turn 'detached' back into 'idle'.
    if (!isAttached()) return
    this.#status = 'idle'
    if (isCurrent()) return
    // Overtaken by a newer change: both are worked off together.
    this.#queue = batch.reduce(mergeStudyChange, this.#queue)
    // receive() started no timer for the newer change, because the status wasn't idle then.
    this.#wait()
  }

  async #project(batch: readonly StudyChange[], isCurrent: () => boolean): Promise<void> {
    const trace = tracerOf(batch)
    trace('projection_started', { changes: batch.length })
    await invalidateWebAccountSnapshotViews(this.#client)
    const projection = new StudyProjection(this.#client, batch, isCurrent)
    // A copy, because refreshing clears the original before the predicate and the trace below are
    // done with this set. Interrupted queries skip the projection, as they have to run again
    // anyway.
    const outdated = new Set(this.#interrupted)
    for (const query of this.#client.getQueryCache().getAll()) {
      const scope = studyScopeOf(query)
      if (!scope || outdated.has(query)) continue
      const outcome = await projection.applyTo(query, scope)
      if (outcome === 'refresh') outdated.add(query)
      if (outcome === 'patched') trace('query_patched', describe(query))
    }
    const predicate = (query: Query) => outdated.has(query)
    if (isCurrent()) await this.#client.cancelQueries({ predicate })
    // Checked again because a change may have come in while the fetches were being cancelled. The
    // interrupted queries then stay on record for the next drain.
    if (!isCurrent()) return
    this.#refresh(predicate)
    for (const query of outdated) trace('query_refreshed', describe(query))
    trace('projection_settled')
  }

  /** Not waited for: the next change doesn't have to wait for a slow network. */
  #refresh(predicate: (query: Query) => boolean): void {
    this.#interrupted.clear()
    // Active queries are fetched again at once; the others are only marked as stale until they are
    // next used.
    void this.#client.invalidateQueries({ predicate })
  }
}

function report(error: unknown, batch: readonly StudyChange[]): void {
  tracerOf(batch)('projection_failed', { reason: errorText(error) })
  // Faults are grouped by the kind of error, not its message. A thrown string counts as 'string'.
  const name = error instanceof Error ? error.name : typeof error
  const code = 'projection_failed'
  captureFault({ domain: 'state', code, error, fingerprint: ['state', code, name] })
}

/** Logs only for changes that a screen has asked to have traced. */
function tracerOf(changes: readonly StudyChange[]) {
  const traceIds = changes.flatMap((change) => change.traceIds ?? [])
  return (event: string, fields?: DebugFields) => {
    if (traceIds.length > 0) debugLog('study_flow', event, { traceIds, ...fields })
  }
}

function describe(query: Query): DebugFields {
  const { kind, status } = studyScopeOf(query)?.query ?? {}
  const { dataUpdatedAt, fetchStatus } = query.state
  return { kind, status, active: query.isActive(), dataUpdatedAt, fetchStatus }
}
