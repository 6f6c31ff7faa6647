import type { Transaction } from '@powersync/common'
import { currentAccountId } from '@/lib/http/accessTokens'
import { accountState } from '@/lib/query/accountSession'
import { AccountStateUnavailableError } from '@/lib/query/accountState'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import type { StateLease } from '@/lib/state/stateRuntime'
import { writeUnderLease } from '@/lib/sync/leasedTransactions'

export type AccountStore = typeof powerSyncDatabase

/** The replica of the current account. Every step on it runs under the lease. */
export async function accountStore(lease: StateLease): Promise<AccountStore> {
  await initializeUserData()
  lease.assertCurrent()
  return accountState.guard(lease, powerSyncDatabase)
}

/** One write transaction on the account's replica. Closing and clearing the replica wait for it. */
export async function accountTransaction<T>(
  lease: StateLease,
  work: (store: Transaction, lease: StateLease) => Promise<T>,
): Promise<T> {
  return writeUnderLease(lease, await accountStore(lease), work)
}

/** Whose journal rows a lease may touch. */
export function accountOwner(lease: StateLease): string {
  lease.assertCurrent()
  const owner = currentAccountId()
  if (!owner) throw new Error('State command requires an account.')
  return owner
}

export function captureAccountLease(): StateLease {
  try {
    return accountState.capture()
  } catch {
    throw new AccountStateUnavailableError()
  }
}
