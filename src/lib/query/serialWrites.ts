import { hashKey } from '@tanstack/react-query'
import type { MutationKey, QueryClient } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'

export type SerialWrites<Request> = {
  client: QueryClient
  /** Tells this queue from all others. */
  scope: string
  /** Oldest first. One that still waits its turn counts too. */
  pending(): Request[]
  run<Result>(request: Request, write: () => Promise<Result>): Promise<Result>
}

/** Writes of one key run one after another, once, whatever the network does. */
export function serialWrites<Request>(
  client: QueryClient,
  mutationKey: MutationKey,
): SerialWrites<Request> {
  const cache = client.getMutationCache()
  const scope = hashKey(mutationKey)
  return {
    client,
    scope,
    pending: () =>
      cache
        .findAll({ mutationKey, exact: true, status: 'pending' })
        .map(({ state }) => state.variables as Request),
    run: (request, write) =>
      cache
        .build(client, {
          mutationKey,
          scope: { id: scope },
          networkMode: 'always',
          retry: false,
          mutationFn: (_: Request) => write(),
        })
        .execute(request),
  }
}

/** What was asked for last, for as long as it hasn't been written. */
export function useLatestPending<Request>(
  writes: SerialWrites<Request>,
  matches: (request: Request) => boolean = () => true,
): Request | undefined {
  const { client } = writes
  const subscribe = useCallback(
    (listener: () => void) => client.getMutationCache().subscribe(listener),
    [client],
  )
  return useSyncExternalStore(subscribe, () => writes.pending().findLast(matches))
}
