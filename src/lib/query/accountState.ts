import type { QueryClient } from '@tanstack/react-query'
import { ContractError } from '@/lib/errors/contractFault'
import { subscribeAccessTokenOwner } from '@/lib/http/accessTokens'
import { endedScopeFault, type StateLease } from '@/lib/state/stateRuntime'
import { StateScope, type OwnershipObserver } from '@/lib/state/stateScope'
import {
  accountOwner,
  accountState,
  getSessionQueryClient,
  queryGuard,
  subscribeSessionQueryClient,
} from './accountSession'

export class AccountStateUnavailableError extends ContractError {
  constructor() {
    super({
      code: 'account-required',
      category: 'authorization',
      recovery: 'reauthenticate',
      message: 'An active account session is required for this operation.',
    })
    this.name = 'AccountStateUnavailableError'
  }
}

/**
 * Runs one piece of account work that may call the server. The signal of its lease fires when the
 * caller cancels, when somebody else signs in, and at the latest when the work is over.
 */
export async function runAccountOperation<T>(
  work: (lease: StateLease) => T | Promise<T>,
  signal?: AbortSignal,
): Promise<T> {
  if (!accountOwner()) throw new AccountStateUnavailableError()
  const account = accountState.capture()
  const ending = new AbortController()
  const signals = [account.signal, ending.signal, ...(signal ? [signal] : [])]
  const lease: StateLease = {
    ...account,
    signal: AbortSignal.any(signals),
    assertCurrent: () => {
      account.assertCurrent()
      lease.signal.throwIfAborted()
    },
  }
  const endWithOwner = () => {
    if (accountOwner() !== account.owner) ending.abort()
  }
  const stop = subscribeAccessTokenOwner(() => {
    if (accountOwner()) endWithOwner()
    // Signing out and in again within one turn doesn't end the work.
    queueMicrotask(endWithOwner)
  })
  try {
    lease.assertCurrent()
    const value = await accountState.run(lease, () => work(lease))
    lease.assertCurrent()
    return value
  } finally {
    stop()
    ending.abort()
  }
}

/** The scope of a handle on one query client. It ends when the session gets another client. */
export function queryScope(
  client: QueryClient,
  guard: () => void = queryGuard(),
  subscribeClient: OwnershipObserver = subscribeSessionQueryClient,
): StateScope {
  const signal = accountOwner() ? accountState.capture().signal : undefined
  const check = () => {
    guard()
    if (client !== getSessionQueryClient()) throw new ContractError(endedScopeFault)
  }
  return new StateScope(check, (onChange) => {
    const stop = subscribeClient(onChange)
    signal?.addEventListener('abort', onChange)
    return () => {
      stop()
      signal?.removeEventListener('abort', onChange)
    }
  })
}
