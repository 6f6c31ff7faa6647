import { appEnvironment } from '@/config/appEnvironment'
import { errorText } from '@/lib/errors/errorText'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { debugFail } from '@/lib/telemetry/debugLog'
import { keyValue } from '@/platform/key-value'
import { sql } from '@/platform/sql'
import { reportsDamage } from '@/platform/sql/reportsDamage'
import { accountFile, accountPrefix, forgetFile } from './accountFiles'
import { findAccountFile } from './accountFileSelection'
import { appSyncSchema } from './schema'

/** What the names of an account's damaged files are kept under. */
const damagedFilePrefix = (accountId: string): string =>
  `${appEnvironment.storageNamespace}:damaged-files:${accountId}:`

/**
 * Gives an account whose file is damaged a new one, to be filled by the server. The damaged file and its
 * journals stay where they are, since they may hold edits that were never sent. Tells whether it did.
 */
export async function replaceDamagedFile(accountId: string): Promise<boolean> {
  const file = await findAccountFile(accountId)
  const damage = file && (await damageOf(file.fileName))
  if (!damage) return false
  debugFail('sync', 'account_file_damaged', { reason: damage })
  const keyPrefix = accountPrefix(accountId)
  const fileName = `${Date.now()}-${accountFile(accountId)}`
  await keyValue.setItem(damagedFilePrefix(accountId) + file.fileName, damage)
  await keyValue.setItem(`${keyPrefix}:db-filename`, fileName)
  await forgetFile(keyPrefix)
  return true
}

export async function deleteDamagedFiles(accountId: string): Promise<void> {
  const prefix = damagedFilePrefix(accountId)
  for (const key of await keyValue.getAllKeys()) {
    if (!key.startsWith(prefix)) continue
    await sql.deleteFile(key.slice(prefix.length))
    await keyValue.removeItem(key)
  }
}

/** Looks at the file alone, for what is attached to it may be damaged instead. */
async function damageOf(fileName: string): Promise<string | undefined> {
  const { cacheSizeKb } = cachePolicy.sqlite
  const database = await sql.openDatabase({ fileName, schema: appSyncSchema, cacheSizeKb })
  try {
    await database.init()
    const found = await database.get<{ quick_check: string }>('PRAGMA quick_check(1)')
    return found.quick_check === 'ok' ? undefined : found.quick_check
  } catch (error) {
    if (reportsDamage(error)) return errorText(error)
    throw error
  } finally {
    await database.close().catch(() => {}) // fails if opening did
  }
}
