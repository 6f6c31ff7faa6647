import { QueryClientProvider, type QueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState, useSyncExternalStore, type ReactNode } from 'react'
import { useMemoryPressure } from '@/lib/device/memoryPressure'
import {
  currentAccountId,
  currentSessionId,
  subscribeAccessTokenOwner,
} from '@/lib/http/accessTokens'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { trimInactiveStudyQueries } from '@/lib/query/createQueryClient'
// Registers its commands while it loads: those of an earlier run are recovered as soon as we mount.
import { countFailedLeaves, subscribeFailedLeaves } from '@/lib/account-sync/accountSync'
import '@/lib/settings/accountSettings'
import { watchAccount } from './accountWatch'
import type { Stop } from '@/lib/state/stateScope'

export type IdentityPair = readonly [accountId: string | null, sessionId: string | null]

/** Runs beside the screens for one session. Starts at once, and returns its stop. */
export type RootObserver = (client: QueryClient, owner: IdentityPair) => Stop

type Props = { children: ReactNode; owner?: IdentityPair; observers?: readonly RootObserver[] }

/** Binds one owner to everything below it for as long as it is mounted. Give it the session as its key. */
export function StateProvider({ owner: given, ...props }: Props) {
  const [owner] = useState(() => given ?? ([currentAccountId(), currentSessionId()] as const))
  // The session's query client follows the access tokens. Screens that are drawn before the tokens are
  // this owner's would read the last owner's data, and lose their client a moment later.
  const isBound = useSyncExternalStore(
    subscribeAccessTokenOwner,
    () => owner[0] === currentAccountId() && owner[1] === currentSessionId(),
  )
  const [hasBegun, setBegun] = useState(false)
  if (isBound && !hasBegun) setBegun(true)
  // A sign-out that fails has ended all of the account's work by then, so everything starts anew.
  const attempts = useSyncExternalStore(subscribeFailedLeaves, countFailedLeaves)
  const [attempt, setAttempt] = useState(attempts)
  if (isBound && owner[0] && attempt !== attempts) setAttempt(attempts)
  return hasBegun ? <OwnedState key={attempt} owner={owner} {...props} /> : null
}

function OwnedState({ children, owner, observers = [] }: Props & { owner: IdentityPair }) {
  // The session's own, also when this mounts again after a lost connection: a command that was on its
  // way then goes on. It is emptied when the session ends.
  const [client] = useState(getSessionQueryClient)

  const memoryWarnings = useMemoryPressure()
  useEffect(() => {
    if (memoryWarnings > 0) trimInactiveStudyQueries(client, 0)
  }, [client, memoryWarnings])

  useEffect(() => watchAccount(client), [client])

  // One mount serves one owner, so what it started with stays.
  const startObservers = useEffectEvent(() => observers.map((observe) => observe(client, owner)))
  useEffect(() => {
    const stops = startObservers()
    return () => stops.forEach((stop) => stop())
  }, [client])

  return <QueryClientProvider client={client}>{children}</QueryClientProvider>
}
