import type { LockContext } from '@powersync/common'
import { queryGuard } from '@/lib/query/accountSession'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { storageError } from '@/platform/device-storage/contract'
import { files } from '@/platform/files'

/** The room inside the replica's file that deleted rows have left. */
export async function databaseFreeBytes(): Promise<number> {
  return (await measure(powerSyncDatabase)).freeBytes
}

/** Gives that room back to the device. */
export async function compactUserData(signal: AbortSignal): Promise<void> {
  const guard = queryGuard(signal)
  guard()
  await powerSyncDatabase.writeLock(async (connection) => {
    guard()
    const { bytes, freeBytes } = await measure(connection)
    if (freeBytes > 0) {
      // SQLite writes a copy of the database, and then a journal of the same size.
      if (files.freeBytes() < 2 * bytes) {
        throw storageError(
          'StorageSpaceRequired',
          'Database compaction needs temporary disk space.',
        )
      }
      guard()
      await connection.execute('VACUUM')
    }
    guard()
    const [checkpoint] = await connection.getAll<{ busy: number }>(
      'PRAGMA wal_checkpoint(TRUNCATE)',
    )
    if (checkpoint?.busy) {
      throw storageError('StorageDatabaseBusy', 'Database readers delayed disk reclamation.')
    }
  })
  guard()
}

function measure(database: Pick<LockContext, 'get'>) {
  return database.get<{ bytes: number; freeBytes: number }>(
    `SELECT page_count * page_size AS bytes, freelist_count * page_size AS freeBytes
     FROM pragma_page_count, pragma_freelist_count, pragma_page_size`,
  )
}
