import {
  hashKey,
  QueryObserver,
  type Query,
  type QueryClient,
  type QueryKey,
  type QueryObserverOptions,
} from '@tanstack/react-query'
import { abortError } from '@/lib/errors/abortError'
import { getSessionQueryClient, queryGuard } from './accountSession'
import { queryCompletion } from './reads'

export type RequestOptions = Pick<QueryObserverOptions, 'gcTime' | 'meta' | 'structuralSharing'>

type SharedRequest = {
  /** The callers that are still waiting. */
  users: number
  completion: Promise<unknown>
  query: Query
  /** Lets the cache drop the entry. */
  release(): void
}

const requestsByClient = new WeakMap<QueryClient, Map<string, SharedRequest>>()

/**
 * Runs `source` once for all callers that ask with this key while it runs, and never answers from
 * the cache. Each caller may leave by its own signal; the signal of `source` fires with the last.
 */
export async function requestQuery<T>(
  queryKey: QueryKey,
  source: (signal: AbortSignal) => Promise<T>,
  signal?: AbortSignal,
  options: RequestOptions = { gcTime: 0 },
): Promise<T> {
  if (signal?.aborted) throw cancellation(signal)
  const client = getSessionQueryClient()
  const requests = requestsByClient.get(client) ?? new Map<string, SharedRequest>()
  requestsByClient.set(client, requests)
  const hash = hashKey(queryKey)

  const known = requests.get(hash)
  const request =
    known && isRunning(client, known) ? known : start(client, { ...options, queryKey }, source)
  const forget = () => requests.get(hash) === request && requests.delete(hash)
  if (request !== known) {
    requests.set(hash, request)
    const settle = () => {
      forget()
      request.release()
    }
    request.completion.then(settle, settle)
  }

  request.users += 1
  const leave = () => {
    request.users -= 1
    if (request.users > 0 || !forget()) return
    // A screen may watch the same entry, and then still wants the answer.
    if (request.query.getObserversCount() === 1) void request.query.cancel({ revert: true })
    request.release()
  }
  return new Promise<T>((resolve, reject) => {
    const abort = () => {
      reject(cancellation(signal))
      leave()
    }
    if (signal?.aborted) return abort()
    signal?.addEventListener('abort', abort, { once: true })
    ;(request.completion as Promise<T>)
      .then(resolve, reject)
      .finally(() => signal?.removeEventListener('abort', abort))
  })
}

function isRunning(client: QueryClient, { query }: SharedRequest): boolean {
  return client.getQueryCache().get(query.queryHash) === query && query.state.fetchStatus !== 'idle'
}

/** The cache refuses `undefined` as data, so work without a result leaves this there instead. */
const NO_RESULT = Object.freeze({ noResult: true })

function start(
  client: QueryClient,
  given: RequestOptions & { queryKey: QueryKey },
  source: (signal: AbortSignal) => Promise<unknown>,
): SharedRequest {
  const assertOwner = queryGuard()
  const options = client.defaultQueryOptions<unknown>({
    staleTime: 0,
    ...given,
    retry: false,
    networkMode: 'always',
    async queryFn({ signal }) {
      assertOwner()
      const guard = queryGuard(signal)
      guard()
      const value = await source(signal)
      guard()
      return value === undefined ? NO_RESULT : value
    },
  })
  const query = client.getQueryCache().build(client, options)
  const completion = queryCompletion(query, query.fetch(options))
  const keeper = new QueryObserver(client, { ...options, enabled: false })
  return {
    users: 0,
    completion: completion.then((value) => (value === NO_RESULT ? undefined : value)),
    query,
    release: keeper.subscribe(() => {}),
  }
}

const cancellation = (signal?: AbortSignal): unknown =>
  signal?.reason ?? abortError('Request cancelled.')
