import {
  CancelledError,
  type DefaultedQueryObserverOptions,
  type Query,
  type QueryClient,
  type QueryFunction,
  type QueryFunctionContext,
  type QueryKey,
  type QueryObserverOptions,
} from '@tanstack/react-query'
import { ContractError, stateFault, type ContractFault } from '@/lib/errors/contractFault'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { validateWait, waitForOperation, type WaitOptions } from '@/lib/state/operationWait'
import { readPolicy, scopedContract } from '@/lib/state/scopedContract'
import { passes, type OwnershipObserver, type StateScope, type Stop } from '@/lib/state/stateScope'
import { getSessionQueryClient, queryGuard, queryOwner } from './accountSession'
import { queryScope } from './accountState'
import { cachePolicy } from './cachePolicy'
import { observeQuery } from './observeQuery'

/** "local" data is complete as far as the device knows; "unknown" claims nothing. */
export type ReadCompleteness = 'local' | 'unknown'

export type ReadSnapshot<T = unknown> = Readonly<{
  availability: 'active' | 'closed'
  data: Readonly<{ value: T }> | null
  activity: 'idle' | 'loading' | 'refreshing'
  freshness: 'current' | 'stale' | 'unknown'
  completeness: ReadCompleteness
  error: ContractFault | null
}>

/** The one shape in which data reaches screens. */
export type ReadContract<T = unknown> = Readonly<{
  /** The same object for as long as nothing changed. */
  snapshot(): ReadSnapshot<T>
  subscribe(listener: () => void): Stop
  /** What is known already, or else what the source says. */
  get(wait?: WaitOptions): Promise<T>
  /** What the source says now. */
  refresh(wait?: WaitOptions): Promise<T>
}>

export type ReadOptions<T> = Omit<QueryObserverOptions<T>, 'queryKey' | 'queryFn' | 'select'> & {
  queryKey: QueryKey
  queryFn?: QueryFunction<T>
  resourcePolicy?: { freshness?: 'stale-while-revalidate' }
}

/** Binds a read to something else than the session that is current when it is made. */
export type ReadBinding = {
  client?: QueryClient
  scope?: StateScope
  assertCurrent?: () => void
  subscribeOwner?: OwnershipObserver
}

export const closedQueryFault: ContractFault = Object.freeze({
  code: 'session-ended',
  category: 'session-ended',
  recovery: 'none',
  message: 'Read belongs to an ended query session.',
})

const contracts = new WeakMap<Query, ReadContract>()

/** The read contract of one keyed query. There is one for each query, with its first binding. */
export function createQueryRead<T>(
  { resourcePolicy, ...options }: ReadOptions<T>,
  completeness: ReadCompleteness = 'unknown',
  binding?: ReadBinding,
): ReadContract<T> {
  const { queryFn } = options
  if (typeof queryFn !== 'function') {
    throw invalidRead('invalid-read', 'A read requires a source function.')
  }
  const client = binding?.client ?? getSessionQueryClient()
  const cache = client.getQueryCache()
  const { queryHash } = client.defaultQueryOptions({ queryKey: options.queryKey })
  const known = contracts.get(cache.get(queryHash) as Query)
  if (known) return known as ReadContract<T>

  const assertOwner = binding?.assertCurrent ?? queryGuard()
  const assertCurrent = () => {
    assertOwner()
    if (!binding && client !== getSessionQueryClient()) throw new ContractError(closedQueryFault)
  }
  const source: ReadSource<T> = {
    client,
    assertCurrent,
    completeness,
    revalidates: resourcePolicy?.freshness === 'stale-while-revalidate',
    options: client.defaultQueryOptions({
      ...options,
      enabled: true,
      queryFn: async (context: QueryFunctionContext) => {
        assertCurrent()
        const value = await queryFn(context)
        assertCurrent()
        return value
      },
    }),
  }
  const contract = scopedContract<ReadContract<T>>(
    binding?.scope ?? queryScope(client, assertCurrent, binding?.subscribeOwner),
    {
      snapshot: snapshotOf(source),
      subscribe: (listener) => observeQuery(source, listener, 'read'),
      get: (wait) => load(source, wait),
      refresh: (wait) => load(source, wait, true),
    },
    readPolicy,
  )
  contracts.set(findQuery(source) as unknown as Query, contract)
  return contract
}

type ReadSource<T> = {
  client: QueryClient
  assertCurrent: () => void
  completeness: ReadCompleteness
  revalidates: boolean
  options: DefaultedQueryObserverOptions<T>
}

function findQuery<T>({ client, options }: ReadSource<T>): Query<T> {
  return client.getQueryCache().build<T, Error, T, QueryKey>(client, options)
}

function snapshotOf<T>(source: ReadSource<T>): () => ReadSnapshot<T> {
  const { client, options, completeness } = source
  let seen: readonly unknown[] = []
  let last: ReadSnapshot<T> | undefined
  let failure: { error: unknown; fault: ContractFault } | undefined

  return () => {
    const active = passes(source.assertCurrent)
    const query = client.getQueryCache().get<T>(options.queryHash)
    const state = query?.state
    const staleTime =
      typeof options.staleTime === 'function' && query
        ? options.staleTime(query)
        : options.staleTime
    const stale = !query || query.isStaleByTime(staleTime as number | 'static')
    if (last && seen[0] === state && seen[1] === active && seen[2] === stale) return last
    seen = [state, active, stale]

    const error = state?.error ?? null
    if (error && error !== failure?.error) failure = { error, fault: queryFailure(error).fault }
    const data = active && state?.data !== undefined ? Object.freeze({ value: state.data }) : null
    const fetching = active && state !== undefined && state.fetchStatus !== 'idle'
    last = Object.freeze({
      availability: active ? 'active' : 'closed',
      data,
      activity: fetching ? (data ? 'refreshing' : 'loading') : 'idle',
      freshness: data ? (stale || error ? 'stale' : 'current') : 'unknown',
      completeness: data ? completeness : 'unknown',
      error: active ? ((error && failure?.fault) ?? null) : closedQueryFault,
    })
    return last
  }
}

async function load<T>(source: ReadSource<T>, wait: WaitOptions = {}, refresh = false): Promise<T> {
  let fetching: Promise<T>
  try {
    validateWait(wait)
    source.assertCurrent()
    validateFreshness(wait.freshness)
    const cached = refresh ? undefined : cachedValue(source, wait.freshness)
    if (cached !== undefined) return cached
    const mustBeCurrent = refresh || wait.freshness === 'source-current'
    fetching = mustBeCurrent ? fetchCurrent(source) : fetchOrJoin(source)
  } catch (error) {
    throw queryFailure(error)
  }
  try {
    return await waitForOperation(fetching, wait)
  } catch (error) {
    throw passes(source.assertCurrent) ? queryFailure(error) : new ContractError(closedQueryFault)
  }
}

function fetchOrJoin<T>(source: ReadSource<T>): Promise<T> {
  const query = findQuery(source)
  return queryCompletion(query, query.fetch(source.options))
}

async function fetchCurrent<T>(source: ReadSource<T>): Promise<T> {
  const { meta, state, promise: running } = findQuery(source)
  if (!meta?.tables) return fetchOrJoin(source)
  // A read of the replica that is already running may have begun before the caller's last write.
  if (state.fetchStatus !== 'idle') await Promise.allSettled([running])
  for (;;) {
    source.assertCurrent()
    try {
      return await fetchOrJoin(source)
    } catch (error) {
      // The notice of that very write may come only now, and cancels whatever is being read.
      if (!(error instanceof CancelledError)) throw error
    }
  }
}

function validateFreshness(freshness: WaitOptions['freshness']): void {
  if (freshness == null || freshness === 'cache-ok' || freshness === 'source-current') return
  throw invalidRead('invalid-read-freshness', 'Unknown read freshness requirement.')
}

/** What the cache holds, if that is good enough. */
function cachedValue<T>(source: ReadSource<T>, freshness: WaitOptions['freshness']): T | undefined {
  if (freshness === 'source-current') return undefined
  const cached = findQuery(source).state.data
  if (cached !== undefined && !freshness && source.revalidates) {
    source.client.query(source.options).catch(() => {}) // fetches only what is stale
  }
  return cached
}

/**
 * The data of the fetch that is in flight, once a newly asked-for fetch is over too; or, when none
 * is, the new fetch itself.
 */
export function queryCompletion<T>(query: Query<T>, next: Promise<T>): Promise<T> {
  const running = query.state.fetchStatus === 'idle' ? undefined : query.promise
  if (!running) return next
  next.catch(() => {}) // the one in flight may fail first, and then nobody asks for this one
  return running.then((data) => next.then(() => data))
}

/** Any failure of a read, with a fault that says whether trying again can help. */
export function queryFailure(error: unknown): ContractError {
  const recoverable = isRecoverableNetworkError(error)
  if (!(error instanceof ContractError)) {
    const defaults =
      error instanceof CancelledError
        ? ({ code: 'source-cancelled', category: 'cancelled' } as const)
        : ({ code: 'read-failed', category: recoverable ? 'network' : 'unknown' } as const)
    return new ContractError(stateFault(error, { ...defaults, recovery: 'retry' }))
  }
  if (!recoverable || error.fault.recovery === 'retry') return error
  return new ContractError({ ...error.fault, category: 'network', recovery: 'retry' })
}

export type ReplicaQueryOptions<T> = {
  queryKey: QueryKey
  meta: {
    /** A change to any of these tables makes the query's data old. */
    tables: readonly string[]
    /** When the data itself says that it will be old, in milliseconds since the epoch. */
    refreshAt?: (data: T) => number | undefined
  }
  networkMode: 'always'
  staleTime: number
  queryFn: (context: { signal: AbortSignal }) => Promise<T>
}

/** A query over the account's replica, kept apart for each owner. */
export function replicaQuery<T>(
  key: readonly unknown[],
  tables: readonly string[],
  source: (signal: AbortSignal) => Promise<T>,
  refreshAt?: (data: T) => number | undefined,
): ReplicaQueryOptions<T> {
  return {
    queryKey: ['replica', ...queryOwner(), ...key],
    meta: { tables, refreshAt },
    networkMode: 'always',
    staleTime: refreshAt ? Infinity : cachePolicy.query.staleMs,
    async queryFn({ signal }) {
      const assertCurrent = queryGuard(signal)
      assertCurrent()
      const value = await source(signal)
      assertCurrent()
      return value
    },
  }
}

export function replicaRead<T>(
  key: readonly unknown[],
  tables: readonly string[],
  source: (signal: AbortSignal) => Promise<T>,
  options: {
    refreshAt?: (data: T) => number | undefined
    /** Whether the data stays right when the interface language changes. */
    languageIndependent?: boolean
  } = {},
): ReadContract<T> {
  const { meta, ...query } = replicaQuery(key, tables, source, options.refreshAt)
  const languageIndependent = options.languageIndependent === true
  return createQueryRead({ ...query, meta: { ...meta, languageIndependent } }, 'local')
}

function invalidRead(code: string, message: string): ContractError {
  return new ContractError({
    code,
    category: 'validation',
    recovery: 'change-input',
    message,
  })
}
