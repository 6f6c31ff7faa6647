/*
 * Turns the state of a paged query into the frozen snapshot that a screen reads. Pages and fault
 * are worked out first, then the direction of the last fetch decides where they show. A plain read
 * reports through activity and error, a step through the loading and error fields of its own edge.
 */
import type { InfiniteData, QueryState } from '@tanstack/react-query'
import type { ContractFault } from '@/lib/errors/contractFault'
import { closedQueryFault, queryFailure, type ReadCompleteness } from '../reads'
import type { AdaptedPage, PageEdge, PagesSnapshot } from './pageContracts'

type Facts<Page, Item, Cursor> = {
  state: QueryState<InfiniteData<Page, Cursor>> | undefined
  adapt: (data: InfiniteData<Page, Cursor>) => readonly AdaptedPage<Page, Item, Cursor>[]
  active: boolean
  stale: boolean
  isWindow: boolean
  completeness: ReadCompleteness
}

const faults = new WeakMap<Error, ContractFault>()

/** The same record for the same error, so that a screen doesn't take it for a new failure. */
function faultOf(error: Error): ContractFault {
  // A thrown primitive can't be a WeakMap key, so it gets a new record each time.
  if (typeof error !== 'object') return queryFailure(error).fault
  if (!faults.has(error)) faults.set(error, queryFailure(error).fault)
  return faults.get(error)!
}

/** What the state of a paged query means to a screen. */
export function describePages<Page, Item, Cursor>(
  facts: Facts<Page, Item, Cursor>,
): PagesSnapshot<Page, Item, Cursor> {
  const { state, active, stale, isWindow, completeness } = facts
  const { pages, fault } = readPages(facts)
  const fetching = state !== undefined && state.fetchStatus !== 'idle'
  // Outlives its fetch, so a failed step still lands in nextError or previousError. Without pages
  // there is no direction, and the failure goes to error.
  const direction = pages && state?.fetchMeta?.fetchMore?.direction
  // An update time of 0 becomes null, which makes the edges 'unknown' whatever their cursors say.
  const updatedAt = (pages && state?.dataUpdatedAt) || null
  const edge = (cursor: unknown): PageEdge => {
    if (!updatedAt) return 'unknown'
    return cursor == null ? 'end' : 'available'
  }
  // While a next runs on held pages this is 'idle' and loadingNext is true. A refresh gives
  // 'refreshing', a first read 'loading'.
  const activity = pages ? (direction ? 'idle' : 'refreshing') : 'loading'
  return Object.freeze({
    availability: active ? 'active' : 'closed',
    data: pages ? Object.freeze({ value: pages }) : null,
    activity: fetching ? activity : 'idle',
    freshness: pages ? (stale || fault ? 'stale' : 'current') : 'unknown',
    completeness: pages ? completeness : 'unknown',
    error: active ? (direction ? null : fault) : closedQueryFault,
    next: edge(pages?.at(-1)?.nextCursor),
    loadingNext: fetching && direction === 'forward',
    nextError: !fetching && direction === 'forward' ? fault : null,
    observedAt: updatedAt ? new Date(updatedAt).toISOString() : null,
    ...(isWindow && {
      previous: edge(pages?.[0]?.previousCursor),
      loadingPrevious: fetching && direction === 'backward',
      previousError: !fetching && direction === 'backward' ? fault : null,
    }),
  })
}

/**
 * Adapting runs the source's functions and may throw. That becomes a fault without pages, so that
 * taking a snapshot doesn't throw in the middle of a render.
 */
function readPages<Page, Item, Cursor>({ state, adapt }: Facts<Page, Item, Cursor>) {
  try {
    return {
      pages: state?.data && adapt(state.data),
      fault: state?.error ? faultOf(state.error) : null,
    }
  } catch (error) {
    return { pages: undefined, fault: queryFailure(error).fault }
  }
}
