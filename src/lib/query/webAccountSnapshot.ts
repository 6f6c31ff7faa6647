import {
  CancelledError,
  hashKey,
  queryOptions,
  type Query,
  type QueryClient,
  type QueryKey,
  type QueryObserverOptions,
} from '@tanstack/react-query'
import type { Stop } from '@/lib/state/stateScope'
import { queryGuard } from './accountSession'
import { queryCompletion } from './reads'

/** A change on this device that the server's copy may not contain yet. */
export type OverlayRow = {
  table: string
  op: 'PUT' | 'DELETE'
  id: string
  opData?: Readonly<Record<string, unknown>>
}

export type AccountSnapshotEntry<Value> = {
  value: Value
  etag?: string
  /** 0 for the server's copy, null for a value that was built from local data. */
  confirmedThrough: 0 | null
  /** When the read began, as an ISO text: what was uploaded later may be missing from it. */
  readStartedAt: string
}

export type AccountSnapshotDefinition<Value, View> = {
  /** A word, then the query owner, then whatever tells the document from others. */
  key: QueryKey
  /** The learning space, as a UUID. */
  scope: string | null
  /** An upload of changes to these tables outdates the server's copy. */
  tables: readonly string[]
  /** Queries that declare one of these tables are renewed when a new copy arrives. */
  projectionTables?: readonly string[]
  staleTime: number
  /** From this time on, in milliseconds, a copy that was read before it is outdated, however new. */
  outdatedAt?(value: Value): number
  load(
    signal: AbortSignal,
    previous: AccountSnapshotEntry<Value> | undefined,
  ): Promise<{ value: Value; etag?: string }>
  project(value: Value, rows: readonly OverlayRow[]): View | Promise<View>
  readOverlay?(
    scope: string | null,
    value: Value,
    readStartedAt: string,
  ): Promise<readonly OverlayRow[]>
  /** What is shown until the server's first copy arrives. */
  readLocal?(signal: AbortSignal | undefined): Promise<Value | undefined>
}

export type AccountSnapshot<View> = {
  /** Queries that are computed from the view carry it as their meta `webAccountSnapshotSource`. */
  source: string
  cached(client: QueryClient): View | undefined
  /** Waits for the server only when there is no copy. `fresh` asks it even when the copy is new. */
  read(client: QueryClient, signal?: AbortSignal, fresh?: boolean): Promise<View>
}

/** A document that the server computes, seen with the changes of this device laid over it. */
export function webAccountSnapshot<Value, View>(
  definition: AccountSnapshotDefinition<Value, View>,
): AccountSnapshot<View> {
  const base = baseQuery(definition)
  const view = viewQuery(definition)
  return {
    source: hashKey(definition.key),
    cached: (client) => client.getQueryData(view.queryKey),
    async read(client, signal, fresh = false) {
      const guard = queryGuard(signal)
      const hasBase = () => client.getQueryData(base.queryKey) !== undefined
      const isOutdated = () => {
        const { data, dataUpdatedAt = 0 } = client.getQueryState(base.queryKey) ?? {}
        const deadline = data && definition.outdatedAt?.(data.value)
        return deadline !== undefined && dataUpdatedAt < deadline && deadline <= Date.now()
      }
      if (!hasBase() && definition.readLocal) {
        const readStartedAt = new Date().toISOString()
        const value = await definition.readLocal(signal).catch(() => undefined)
        guard()
        if (value !== undefined && !hasBase()) {
          const entry = { value, confirmedThrough: null, readStartedAt }
          client.setQueryData(base.queryKey, entry, { updatedAt: 1 }) // stale from the start
        }
      }
      const wanted = { ...base, ...((fresh || isOutdated()) && { staleTime: 0 }) }
      // With a copy at hand nobody waits, and a failure shows only in the state of its query.
      if (hasBase()) client.query(wanted).catch(() => {})
      else await readThrough(client, wanted, guard)
      return readThrough(client, view, guard)
    },
  }
}

/**
 * The data of a query, fetched if it is stale. Bases and views are cancelled whenever something
 * newer is known: their reader then wants that, and neither a failure nor what was there before.
 */
async function readThrough<T>(
  client: QueryClient,
  given: QueryObserverOptions<T>,
  guard: () => void,
): Promise<T> {
  const options = client.defaultQueryOptions({ ...given, retry: false })
  for (;;) {
    guard()
    const query = client.getQueryCache().build(client, options)
    if (!query.isStaleByTime(options.staleTime as number)) return query.state.data!
    try {
      return await queryCompletion(query, query.fetch(options))
    } catch (error) {
      if (!(error instanceof CancelledError)) throw error
    }
  }
}

function baseQuery<Value, View>(definition: AccountSnapshotDefinition<Value, View>) {
  return queryOptions({
    queryKey: definition.key,
    staleTime: definition.staleTime,
    networkMode: 'always',
    meta: {
      webAccountSnapshotTables: definition.tables,
      webAccountSnapshotScope: definition.scope,
      webAccountProjectionTables: definition.projectionTables,
    },
    async queryFn({ signal, client }): Promise<AccountSnapshotEntry<Value>> {
      const guard = queryGuard(signal)
      guard()
      const previous = client.getQueryData<AccountSnapshotEntry<Value>>(definition.key)
      const readStartedAt = new Date().toISOString()
      const { value, etag } = await definition.load(signal, previous)
      guard()
      return { value, etag, confirmedThrough: 0, readStartedAt }
    },
  })
}

function viewQuery<Value, View>(definition: AccountSnapshotDefinition<Value, View>) {
  const { key, scope } = definition
  return queryOptions({
    queryKey: [...key, 'effective'] as QueryKey,
    staleTime: definition.readOverlay ? 0 : Infinity,
    networkMode: 'always',
    meta: { webAccountSnapshotView: hashKey(key) },
    async queryFn({ signal, client }): Promise<View> {
      const guard = queryGuard(signal)
      guard()
      const base = client.getQueryData<AccountSnapshotEntry<Value>>(key)
      if (!base) throw new Error('The account snapshot is unavailable.')
      const rows = (await definition.readOverlay?.(scope, base.value, base.readStartedAt)) ?? []
      guard()
      return definition.project(base.value, rows)
    },
  })
}

/** Renews the views of a document, and all that is computed from them, when a new copy arrives. */
export function observeWebAccountSnapshots(client: QueryClient): Stop {
  return client.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated' || event.action.type !== 'success' || event.action.manual) return
    if (event.query.meta?.webAccountSnapshotTables) void renewDependents(client, event.query)
  })
}

async function renewDependents(client: QueryClient, base: Query): Promise<void> {
  await invalidateWebAccountSnapshotViews(client, base.queryHash)
  const projected = base.meta?.webAccountProjectionTables as readonly string[] | undefined
  const predicate = ({ meta }: Query) =>
    meta?.webAccountSnapshotSource === base.queryHash ||
    (Array.isArray(meta?.tables) && meta.tables.some((table) => projected?.includes(table)))
  await Promise.all([
    client.invalidateQueries({ predicate }, { cancelRefetch: !projected }),
    renewReadersOfKind(client, base.queryKey[0]),
  ])
}

/** A query that reads several documents names the first word of their keys as its meta. */
async function renewReadersOfKind(client: QueryClient, kind: unknown): Promise<void> {
  const predicate = ({ meta }: Query) => meta?.webAccountSnapshotKind === kind
  // A read that is running may have taken this document already, and be waiting for another.
  const readers = client.getQueryCache().findAll({ predicate })
  await Promise.allSettled(readers.map(({ promise }) => promise))
  await client.invalidateQueries({ predicate })
}

/** The views of one document, or of all, are computed anew when they are next read. */
export async function invalidateWebAccountSnapshotViews(
  client: QueryClient,
  view?: string,
): Promise<void> {
  const predicate = ({ meta }: Query) =>
    typeof meta?.webAccountSnapshotView === 'string' &&
    (view === undefined || meta.webAccountSnapshotView === view)
  await client.cancelQueries({ predicate })
  await client.invalidateQueries({ predicate, refetchType: 'none' })
}
