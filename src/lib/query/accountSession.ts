import type { QueryClient } from '@tanstack/react-query'
import { ContractError } from '@/lib/errors/contractFault'
import {
  accessTokenOwner,
  currentAccountId,
  currentSessionId,
  subscribeAccessTokenOwner,
} from '@/lib/http/accessTokens'
import { createListeners } from '@/lib/state/listeners'
import { StateRuntime } from '@/lib/state/stateRuntime'
import { createQueryClient } from './createQueryClient'

// The account's leases and its query client end together: each asks the other whether it is still
// current. That is why they stand in one file.

type Session = { owner: QueryOwner; client: QueryClient }

let session: Session | undefined
let clearing = false
const clientListeners = createListeners<[client: QueryClient]>()

export const subscribeSessionQueryClient = clientListeners.subscribe

/** Who is signed in, as leases name them, or null. */
export function accountOwner(): string | null {
  return currentAccountId() && currentSessionId() ? accessTokenOwner() : null
}

/** All account work runs under its leases. */
export const accountState = new StateRuntime(accountOwner, {
  current: getSessionQueryClient,
  subscribe: subscribeSessionQueryClient,
})

/** The query client of the current session. Another account, session or epoch gets a new one. */
export function getSessionQueryClient(): QueryClient {
  // A caller that comes while the old client is being emptied already belongs to the new session.
  if (clearing && session) return session.client
  if (session && isOwner(session.owner)) return session.client
  const client = replaceClient(queryOwner())
  clientListeners.notify(client)
  return client
}

/** Starts afresh even for the same owner. Subscribers hear of it a moment later. */
export function createSessionQueryClient(
  accountId: string | null = currentAccountId(),
  sessionId: string | null = currentSessionId(),
): QueryClient {
  const owner = [accountId, sessionId, accountState.epoch] as const
  const client = replaceClient(owner)
  queueMicrotask(() => {
    if (session?.client === client && isOwner(owner)) clientListeners.notify(client)
  })
  return client
}

function replaceClient(owner: QueryOwner): QueryClient {
  const previous = session?.client
  const client = createQueryClient()
  session = { owner, client }
  const outer = clearing
  clearing = true
  try {
    previous?.clear()
  } finally {
    clearing = outer
  }
  return client
}

export type QueryOwner = readonly [
  accountId: string | null,
  sessionId: string | null,
  epoch: number,
]

/** Follows the first word of every account query key, so that no owner sees another's data. */
export function queryOwner(): QueryOwner {
  return [currentAccountId(), currentSessionId(), accountState.epoch]
}

// Asked several times for each value that is read, so it compares and makes nothing.
function isOwner([accountId, sessionId, epoch]: QueryOwner): boolean {
  return (
    accountId === currentAccountId() &&
    sessionId === currentSessionId() &&
    // The clean-up after a session raises the epoch, and must not take a guest's client away.
    (accountId === null || epoch === accountState.epoch)
  )
}

/** The check that an account query runs before and after every wait. */
export function queryGuard(signal?: AbortSignal): () => void {
  const owner = queryOwner()
  const client = getSessionQueryClient()
  return () => {
    const isCurrent = session?.client === client && isOwner(owner)
    if (isCurrent && !signal?.aborted) return
    throw new ContractError({
      ...(signal?.aborted
        ? { code: 'query-cancelled', category: 'cancelled' }
        : { code: 'session-ended', category: 'session-ended' }),
      recovery: 'none',
      message: 'Account session ended or query cancelled.',
    })
  }
}

subscribeAccessTokenOwner(() => {
  if (currentAccountId()) getSessionQueryClient()
  // Signing out and in again within one turn is no change of owner.
  else queueMicrotask(getSessionQueryClient)
})
