import type { Transaction } from '@powersync/common'
import { hasPendingUserData, refreshAccountData } from '@/lib/account-sync/accountSync'
import { accountStore } from '@/lib/commands/accountStore'
import { ContractError } from '@/lib/errors/contractFault'
import { currentAccountId } from '@/lib/http/accessTokens'
import { UNSENT_WORK } from '@/lib/replica/pendingTimeZone'
import type { StateLease } from '@/lib/state/stateRuntime'
import { readUnderLease } from '@/lib/sync/leasedTransactions'
import { hasPendingAccountCommands } from '@/lib/sync/sessionCommands'

/** Looks at the replica. Two observations are the same when their versions are. */
export type Inspection<T> = (
  transaction: Transaction,
) => Promise<{ value: T; version: string } | null | undefined>

/**
 * The observed value, once the server is known to hold it too: it must be the same before and after
 * a full synchronisation, with nothing of the account left to send.
 */
export async function readAccountCheckpoint<T>(
  lease: StateLease,
  inspect: Inspection<T>,
): Promise<T> {
  const store = await accountStore(lease)
  const accountId = currentAccountId()
  const first = await readUnderLease(lease, store, inspect)
  // A download that is under way may have started before the observation.
  await refreshAccountData({ afterCurrent: true })
  lease.assertCurrent()
  const isPending = await hasPendingUserData()
  lease.assertCurrent()
  if (isPending) throw writesPending()

  const { second, queued } = await readUnderLease(lease, store, async (transaction) => ({
    second: await inspect(transaction),
    queued: await transaction.getOptional(UNSENT_WORK, [accountId]),
  }))
  if (queued || hasPendingAccountCommands()) throw writesPending()
  if (!first || !second || first.version !== second.version) throw observationChanged()
  return second.value
}

const writesPending = () =>
  checkpointFault('checkpoint-writes-pending', 'Account changes still await cloud confirmation.')

const observationChanged = () =>
  checkpointFault(
    'checkpoint-observation-changed',
    'The source changed during account recovery; inspect it again before using its confirmation.',
  )

const checkpointFault = (code: string, message: string) =>
  new ContractError({ code, category: 'dependency', recovery: 'wait', message })
