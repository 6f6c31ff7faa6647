import { appEnvironment } from '@/config/appEnvironment'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { keyValue } from '@/platform/key-value'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import { reportsDamage } from '@/platform/sql/reportsDamage'
import { forgetFile } from './accountFiles'
import { findAccountFile } from './accountFileSelection'
import { deleteDamagedFiles, replaceDamagedFile } from './damagedFile'
import { abandonReplica, initialization, replica } from './openReplica'
import { appSyncSchema } from './schema'
import { ARCHIVE_TABLES } from './storageRetirement'

/** Empties the account's file, and forgets what the device remembers about it. */
export async function clearAccountReplica(accountId: string | null): Promise<void> {
  try {
    await clearFile(accountId)
  } catch (error) {
    if (!accountId || !reportsDamage(error)) throw error
    if (replica.openAccountId === accountId) await abandonReplica()
    if (!(await replaceDamagedFile(accountId))) throw error
  }
  if (accountId) await deleteDamagedFiles(accountId)
  initialization.reset()
  replica.readyAccountId = null
  if (accountId) {
    await keyValue.removeItem(`${appEnvironment.storageNamespace}:backup-status:${accountId}`)
  }
}

async function clearFile(accountId: string | null): Promise<void> {
  const { database, keyPrefix } = replica
  if (database && (!accountId || replica.openAccountId === accountId)) {
    await deleteContent(database)
    await forgetFile(keyPrefix)
  } else if (accountId) {
    await clearClosedFile(accountId)
  }
}

/**
 * A file that couldn't be opened for use still holds the learner's data. It is opened without
 * anything attached, for that may be what had failed.
 */
async function clearClosedFile(accountId: string): Promise<void> {
  const file = await findAccountFile(accountId)
  if (!file) return
  const database = await sql.openDatabase({
    fileName: file.fileName,
    schema: appSyncSchema,
    cacheSizeKb: cachePolicy.sqlite.cacheSizeKb,
  })
  await database.init()
  try {
    await deleteContent(database)
  } finally {
    await database.close()
  }
  await forgetFile(file.keyPrefix)
}

async function deleteContent(database: SqlDatabase): Promise<void> {
  await database.disconnectAndClear()
  // The engine clears only what its schema declares.
  await database.writeTransaction(async (transaction) => {
    for (const table of ARCHIVE_TABLES) {
      const found = await transaction.getOptional(
        "SELECT name FROM sqlite_master WHERE type = 'table' AND name = ?",
        [table],
      )
      if (found) await transaction.execute(`DELETE FROM ${table}`)
    }
  })
  // What is deleted stands in the file until it is written anew, and in the journal until that is emptied.
  await database.execute('VACUUM')
  await database.execute('PRAGMA main.wal_checkpoint(TRUNCATE)')
}
