import { QueryClientProvider, type QueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react'
import { useMemoryPressure } from '@/lib/device/memoryPressure'
import { currentAccountId, currentSessionId } from '@/lib/http/accessTokens'
import { createSessionQueryClient } from '@/lib/query/accountSession'
import { trimInactiveStudyQueries } from '@/lib/query/createQueryClient'
// Registers its commands while it loads: those of an earlier run are recovered as soon as we mount.
import '@/lib/settings/accountSettings'
import { watchAccount } from './accountWatch'
import type { Stop } from './stateScope'

export type IdentityPair = readonly [accountId: string | null, sessionId: string | null]

/** Runs beside the screens for one session. Starts at once, and returns its stop. */
export type RootObserver = (client: QueryClient, owner: IdentityPair) => Stop

/**
 * Binds one owner to everything below it for as long as it is mounted. Give it the session as its
 * key. The access tokens must be bound to this owner before it draws: the session's query client
 * follows them, and would be replaced under its screens.
 */
export function StateProvider({
  children,
  owner: given,
  observers = [],
}: {
  children: ReactNode
  owner?: IdentityPair
  observers?: readonly RootObserver[]
}) {
  const [{ owner, client }] = useState(() => {
    const owner = given ?? ([currentAccountId(), currentSessionId()] as const)
    return { owner, client: createSessionQueryClient(...owner) }
  })

  const memoryWarnings = useMemoryPressure()
  useEffect(() => {
    if (memoryWarnings > 0) trimInactiveStudyQueries(client, 0)
  }, [client, memoryWarnings])

  useEffect(() => watchAccount(client), [client])

  // One mount serves one owner, so what it started with stays.
  const startObservers = useEffectEvent(() => observers.map((observe) => observe(client, owner)))
  useEffect(() => {
    const stops = startObservers()
    return () => {
      stops.forEach((stop) => stop())
      // Only after the screens have let go of it as well.
      queueMicrotask(() => client.clear())
    }
  }, [client])

  return <QueryClientProvider client={client}>{children}</QueryClientProvider>
}
