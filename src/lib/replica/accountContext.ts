import { currentAccountId, currentSessionId } from '@/lib/http/accessTokens'
import { accountState } from '@/lib/query/accountSession'
import type { StateLease } from '@/lib/state/stateRuntime'
import { replica } from './openReplica'

/** Who an operation on the replica works for. */
export type AccountContext = {
  accountId: string
  sessionId: string
  /** Names the session whose data the replica holds. */
  restoreKey: string
  lease: StateLease
  assertCurrent: () => void
}

export function accountContext(): AccountContext {
  const accountId = currentAccountId()
  const sessionId = currentSessionId()
  if (!accountId || !sessionId || replica.signingOut) {
    throw new Error('User data requires an active account session.')
  }
  const lease = accountState.capture()
  return {
    accountId,
    sessionId,
    restoreKey: JSON.stringify([accountId, sessionId]),
    lease,
    assertCurrent: lease.assertCurrent,
  }
}
