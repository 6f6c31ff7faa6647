import type { Query, QueryClient } from '@tanstack/react-query'
import { WorkOwner } from '@/lib/work/workScheduler'
import { replicaExtensions } from './replicaExtensions'
import { appSyncSchema } from './schema'
import { powerSyncDatabase } from './userData'

/** A query that also asks the server may take far longer, and keeps no other one waiting. */
const LONGEST_ROUND_MS = 250

/** Renews the queries whose replica tables changed: those on the screen at once, others when used. */
export function observeReplicaQueries(client: QueryClient): () => void {
  const work = new WorkOwner()
  const outdated = new Set<Query>()

  const renew = async (signal: AbortSignal): Promise<void> => {
    // What changes while the fetches run is taken up in the next round.
    while (outdated.size > 0 && !signal.aborted) {
      const queries = [...outdated]
      outdated.clear()
      const renewed = Promise.all(queries.map((query) => renewQuery(client, query)))
      const roundOver = new Promise((resolve) => setTimeout(resolve, LONGEST_ROUND_MS))
      await Promise.race([renewed, roundOver])
    }
  }
  const onChange = ({ changedTables }: { changedTables: string[] }): void => {
    const changed = new Set(changedTables.map(replicaTableName))
    const affected = client.getQueryCache().findAll({
      predicate: ({ meta }) =>
        Array.isArray(meta?.tables) && meta.tables.some((name) => changed.has(name)),
    })
    if (affected.length === 0) return
    for (const query of affected) {
      outdate(query)
      outdated.add(query)
    }
    work.defer('database-refresh', renew, 'refresh')
  }

  const { attachedTables = [] } = replicaExtensions()
  // What waits in the upload queue is shown too: a confirmed upload changes nothing else.
  const tables = [...appSyncSchema.tables.map(({ name }) => name), 'ps_crud', ...attachedTables]
  const stop = powerSyncDatabase.onChange({ onChange }, { tables, throttleMs: 0 })
  return () => {
    work.dispose()
    outdated.clear()
    stop()
  }
}

/** The sync engine keeps a table under one of two prefixes, and attached ones under none. */
function replicaTableName(changed: string): string {
  return changed.replace(/^ps_data(_local)?__/, '')
}

function outdate(query: Query): void {
  if (query.state.data === undefined) {
    // A first answer is let through, for whoever waits for it, but is old as soon as it is there.
    query.promise?.then(
      () => query.invalidate(),
      () => {},
    )
  } else {
    // What was read before the change must not land after it.
    void query.cancel({ revert: true })
  }
  query.invalidate()
}

async function renewQuery(client: QueryClient, query: Query): Promise<void> {
  const ignore = () => {} // its observers see the failure in the query's state
  if (query.state.data === undefined) await query.promise?.catch(ignore)
  const isCached = client.getQueryCache().get(query.queryHash) === query
  if (isCached && query.isActive() && query.state.isInvalidated) await query.fetch().catch(ignore)
}
