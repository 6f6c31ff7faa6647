import {
  environmentManager,
  focusManager,
  onlineManager,
  QueryClient,
  type Query,
} from '@tanstack/react-query'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { cachePolicy } from './cachePolicy'

// The state provider and the connectivity observer alone say whether the application is online and
// in the foreground. What the browser believes would contradict them.
onlineManager.setEventListener(() => undefined)
focusManager.setEventListener(() => undefined)
// Tools and tests run without a window, and are no server for all that.
environmentManager.setIsServer(() => false)

/** A query client with the application's rules, for whoever keeps data of its own. */
export function createQueryClient(): QueryClient {
  const client = new QueryClient({
    defaultOptions: {
      queries: {
        staleTime: cachePolicy.query.staleMs,
        gcTime: cachePolicy.query.unusedMs,
        networkMode: 'always',
        retry: (failures, error) =>
          failures < 1 && onlineManager.isOnline() && isRecoverableNetworkError(error),
        refetchOnReconnect: mayRefetch,
        refetchOnWindowFocus: mayRefetch,
      },
      mutations: { networkMode: 'always', retry: false, gcTime: 0 },
    },
  })
  handleCache(client)
  return client
}

function mayRefetch({ state }: Query): boolean {
  return focusManager.isFocused() && (!state.error || isRecoverableNetworkError(state.error))
}

const useStamps = new WeakMap<Query, number>()
let lastStamp = 0

function handleCache(client: QueryClient): void {
  const cache = client.getQueryCache()
  let trimming = false
  cache.subscribe(({ type, query }) => {
    const gone = type === 'observerRemoved' && cache.get(query.queryHash) !== query
    if (type === 'removed' || gone) {
      // Later, because whoever still watches the query may start it again while hearing of this.
      queueMicrotask(() => query.destroy())
      return
    }
    if (type === 'observerAdded' || type === 'observerRemoved' || type === 'updated') {
      useStamps.set(query, ++lastStamp)
    }
    if (trimming) return
    trimming = true
    queueMicrotask(() => {
      trimming = false
      trimInactiveStudyQueries(client)
    })
  })
}

/** Study queries hold whole pages of entries, so only the last used of the idle ones are kept. */
export function trimInactiveStudyQueries(
  client: QueryClient,
  keep: number = cachePolicy.study.maxInactiveQueries,
): void {
  const cache = client.getQueryCache()
  const stamp = (query: Query) => useStamps.get(query) ?? 0
  cache
    .findAll({ predicate: isIdleStudyQuery })
    .sort((left, right) => stamp(right) - stamp(left))
    .slice(keep)
    .forEach((query) => cache.remove(query))
}

function isIdleStudyQuery(query: Query): boolean {
  return (
    query.meta?.study != null &&
    query.getObserversCount() === 0 &&
    query.state.fetchStatus === 'idle' &&
    query.state.data !== undefined
  )
}
