import {
  QueryObserver,
  type DefaultedQueryObserverOptions,
  type QueryClient,
} from '@tanstack/react-query'
import { errorText } from '@/lib/errors/errorText'
import { passes, type Stop } from '@/lib/state/stateScope'
import { debugFail } from '@/lib/telemetry/debugLog'

export type ObservedQuery<T> = {
  client: QueryClient
  options: DefaultedQueryObserverOptions<T>
  assertCurrent: () => void
}

/** Watches one query for a contract, also across the removal of its cache entry. */
export function observeQuery<T>(
  { client, options, assertCurrent }: ObservedQuery<T>,
  listener: () => void,
  kind: 'read' | 'pages',
): Stop {
  if (!passes(assertCurrent)) return () => {}
  const observer = new QueryObserver(client, options)
  const stopObserver = observer.subscribe(() => {
    try {
      listener()
    } catch (error) {
      debugFail('state', `${kind} observer failed`, { reason: errorText(error) })
    }
  })
  let subscribed = true
  const stopCache = client.getQueryCache().subscribe(({ type, query }) => {
    if (type !== 'removed' || query.queryHash !== options.queryHash) return
    // Pointed at the options again, the observer makes a fresh query and fetches it.
    queueMicrotask(() => {
      if (subscribed && passes(assertCurrent)) observer.setOptions(options)
    })
  })
  return () => {
    subscribed = false
    stopCache()
    stopObserver()
    observer.destroy()
  }
}
