import type { Transaction } from '@powersync/common'
import { accountState } from '@/lib/query/accountSession'
import type { StateLease } from '@/lib/state/stateRuntime'
import type { SqlDatabase } from '@/platform/sql/contract'

/** One write transaction in which every step is checked against the lease. */
export function writeUnderLease<T>(
  lease: StateLease,
  database: Pick<SqlDatabase, 'writeTransaction'>,
  work: (store: Transaction, lease: StateLease) => Promise<T>,
): Promise<T> {
  const transaction = <U>(body: (store: Transaction) => Promise<U>) =>
    database.writeTransaction(body)
  return accountState.transaction(lease, { transaction }, work)
}

/** The same for reading. */
export function readUnderLease<T>(
  lease: StateLease,
  database: Pick<SqlDatabase, 'readTransaction'>,
  work: (store: Transaction, lease: StateLease) => Promise<T>,
): Promise<T> {
  const transaction = <U>(body: (store: Transaction) => Promise<U>) =>
    database.readTransaction(body)
  return accountState.transaction(lease, { transaction }, work)
}
