import { ensureAccountData, refreshAccountData } from '@/lib/account-sync/accountSync'
import { powerSyncDatabase } from '@/lib/replica/userData'
import type { StateLease } from '@/lib/state/stateRuntime'
import { StateContract } from '@/lib/sync/stateContract'

/**
 * Waits until the replica holds everything of this build's kind of data. Before that a missing row
 * doesn't mean that there is none.
 */
export async function ready({ assertCurrent }: StateLease): Promise<void> {
  await ensureAccountData()
  assertCurrent()
  if (!(await isCovered())) {
    assertCurrent()
    await refreshAccountData()
    assertCurrent()
    if (!(await isCovered())) {
      throw new Error('The required state download contract is unavailable.')
    }
  }
  assertCurrent()
}

async function isCovered(): Promise<boolean> {
  const session = await powerSyncDatabase.getOptional(
    'SELECT id FROM sync_login_sessions WHERE state_contract = ? LIMIT 1',
    [StateContract.contract],
  )
  return session !== null
}
