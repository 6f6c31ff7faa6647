import { currentAccountId } from '@/lib/http/accessTokens'
import type { StateLease } from '@/lib/state/stateRuntime'
import { writeUnderLease } from '@/lib/sync/leasedTransactions'
import { hasPendingAccountCommands } from '@/lib/sync/sessionCommands'
import type { UploadSummary } from '@/lib/sync/syncConnector'
import { debugLog } from '@/lib/telemetry/debugLog'
import type { SqlDatabase } from '@/platform/sql/contract'
import { refreshSnapshotsOf } from './uploadedTables'

/**
 * A chosen time zone moves the learning day, so it takes effect only when nothing from the old day
 * is still on its way. Runs after every upload and every refresh.
 */
export async function activatePendingTimeZone(
  lease: StateLease,
  database: SqlDatabase,
  summary?: UploadSummary,
): Promise<void> {
  const { count: pendingChanges } = await database.getUploadQueueStats()
  debugLog('sync', 'upload_queue_status', { pendingChanges, ...summary })
  lease.assertCurrent()
  if (summary) {
    const { changesByTable } = summary
    refreshSnapshotsOf({ changesByTable, changesLeft: pendingChanges }, lease).catch(() => {})
  }

  await writeUnderLease(lease, database, async (transaction) => {
    if (hasPendingAccountCommands()) return
    const work = await transaction.getOptional(UNSENT_WORK, [currentAccountId()])
    if (work) return
    await transaction.execute(
      `UPDATE learning_spaces
       SET time_zone = pending_time_zone, pending_time_zone = NULL,
         revision = revision + 1, updated_at = ?
       WHERE pending_time_zone IS NOT NULL`,
      [new Date().toISOString()],
    )
  })
}

/** A row when an account has changes that aren't applied here or haven't reached the server. */
export const UNSENT_WORK = `
  SELECT 1 AS found FROM ps_crud
  UNION ALL
  SELECT 1 FROM local_state_commands
  WHERE owner = ? AND applied_at IS NULL AND rejected_at IS NULL
  LIMIT 1`
