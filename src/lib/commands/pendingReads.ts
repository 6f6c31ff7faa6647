import {
  hashKey,
  matchQuery,
  type Query,
  type QueryClient,
  type QueryKey,
} from '@tanstack/react-query'
import { errorText } from '@/lib/errors/errorText'
import { subscribeSessionQueryClient } from '@/lib/query/accountSession'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { createQueryRead, queryFailure, type ReadContract } from '@/lib/query/reads'
import { readPolicy, scopedContract, scopeOf } from '@/lib/state/scopedContract'
import { isCommandMutation } from '@/lib/sync/sessionCommands'
import { debugFail } from '@/lib/telemetry/debugLog'
import type { CommandReceipt } from './stateCommand'

/** The cached query that holds the receipt of one command. */
export type ReceiptQuery = Query<CommandReceipt | null>

export type PendingList<Item> = readonly Item[]

export type PendingReadDefinition<Item> = {
  client: QueryClient
  key: QueryKey
  /** The start of the query keys of the receipts, for the listed command type. */
  receiptPrefix: QueryKey
  /** The start of the query keys under which the session keeps what the server has confirmed. */
  replicationPrefix: QueryKey
  /** Throws once the read's session is over. */
  guard: () => void
  /** Which records still belong in the list. Runs again and again over the same records. */
  project: (records: PendingList<Item>, receipts: ReadonlySet<ReceiptQuery>) => PendingList<Item>
  /** Reads the database. The receipts that it builds join the collection. */
  load: (receipts: Set<ReceiptQuery>) => Promise<PendingList<Item>>
}

const reads = new WeakMap<object, ReadContract<unknown>>()
const watched = new WeakSet<object>()

/**
 * A list that the database loads and that the session's own events keep current between loads: a
 * command shows up, and drops out, without another look at the database.
 */
export function commandPendingRead<Item>(
  definition: PendingReadDefinition<Item>,
): ReadContract<PendingList<Item>> {
  const { client, key, guard, project } = definition
  const cache = client.getQueryCache()
  const known = cache.get(hashKey(key))
  const bound = known && reads.get(known)
  if (bound) return bound as ReadContract<PendingList<Item>>

  const collected = new WeakMap<PendingList<Item>, ReadonlySet<ReceiptQuery>>()
  const options = {
    queryKey: key,
    meta: { languageIndependent: true, tables: ['local_state_commands'] },
    networkMode: 'always',
    retry: false,
    staleTime: cachePolicy.query.staleMs,
    queryFn: () => load(definition, collected),
    // What happened to the commands while the list was being loaded must not be lost.
    structuralSharing: (_: unknown, next: unknown) => {
      const list = next as PendingList<Item>
      const receipts = collected.get(list)
      return receipts ? project(list, receipts) : list
    },
  } as const
  const read = createQueryRead<PendingList<Item>>(options, 'local')

  const ensureWatch = () => {
    guard()
    const query = cache.build(client, options)
    reads.set(query, contract)
    if (watched.has(query)) return
    watched.add(query)
    watch(query, definition)
  }
  const watching = async <T>(wait: () => Promise<T>): Promise<T> => {
    try {
      ensureWatch()
    } catch (error) {
      throw queryFailure(error)
    }
    return wait()
  }
  const contract: ReadContract<PendingList<Item>> = scopedContract(
    scopeOf(read),
    {
      snapshot: read.snapshot,
      subscribe: (listener: () => void) => {
        try {
          ensureWatch()
        } catch {
          return () => {} // the session is over, so there is nothing to hear
        }
        return read.subscribe(listener)
      },
      get: (wait) => watching(() => read.get(wait)),
      refresh: (wait) => watching(() => read.refresh(wait)),
    },
    readPolicy,
  )
  ensureWatch()
  return contract
}

async function load<Item>(
  { client, receiptPrefix, guard, load: read, project }: PendingReadDefinition<Item>,
  collected: WeakMap<PendingList<Item>, ReadonlySet<ReceiptQuery>>,
): Promise<PendingList<Item>> {
  guard()
  const cache = client.getQueryCache()
  const receipts = new Set(cache.findAll({ queryKey: receiptPrefix }) as ReceiptQuery[])
  const stop = cache.subscribe(({ type, query }) => {
    if (type === 'added' && matchQuery({ queryKey: receiptPrefix }, query)) receipts.add(query)
  })
  try {
    const records = await read(receipts)
    guard()
    const list = project(records, receipts)
    collected.set(list, receipts)
    return list
  } finally {
    stop()
  }
}

function watch<Item>(
  query: Query<PendingList<Item>>,
  { client, receiptPrefix, replicationPrefix, guard, project }: PendingReadDefinition<Item>,
): void {
  const projectAgain = (receipt?: ReceiptQuery) => {
    const { data } = query.state
    if (!data) return
    try {
      guard()
      // Not as new data: the list stays as old, and as invalidated, as the load behind it.
      query.setState({
        data: project(data, new Set(receipt && [receipt])),
        error: null,
        status: 'success',
      })
    } catch (error) {
      debugFail('state', 'pending operation projection failed', { reason: errorText(error) })
      query.setState({ status: 'error', error: error as Error })
    }
  }
  const stops = [
    client.getMutationCache().subscribe((event) => {
      if (event.type === 'updated' && isCommandMutation(event.mutation)) projectAgain()
    }),
    client.getQueryCache().subscribe((event) => {
      if (event.query === query) {
        if (event.type === 'removed') stop()
        return
      }
      // Only what was published counts. A fetched receipt tells the reader who asked for it.
      if (event.type !== 'updated' || event.action.type !== 'success' || !event.action.manual)
        return
      if (matchQuery({ queryKey: receiptPrefix }, event.query)) projectAgain(event.query)
      else if (matchQuery({ queryKey: replicationPrefix }, event.query)) projectAgain()
    }),
    subscribeSessionQueryClient(() => {
      try {
        guard()
      } catch {
        stop()
      }
    }),
  ]
  const stop = () => stops.splice(0).forEach((each) => each())
}
