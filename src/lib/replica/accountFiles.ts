import { appEnvironment } from '@/config/appEnvironment'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { keyValue } from '@/platform/key-value'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import { replicaExtensions } from './replicaExtensions'
import { appSyncSchema, learningStorageBootstrapSchema } from './schema'

export const userDataPrefix = `${appEnvironment.storageNamespace}:user-data-v2`

/** The file of the first account on the device. Every other account gets one of its own. */
export const SHARED_FILE = 'pelto-learning.db'

export const accountPrefix = (accountId: string): string =>
  `${userDataPrefix}:accounts:${encodeURIComponent(accountId)}`

export const accountFile = (
  accountId: string,
  namespace: string = appEnvironment.storageNamespace,
): string => `pelto-learning-${encodeURIComponent(namespace)}-${encodeURIComponent(accountId)}.db`

/**
 * Give `isMigrated` for a file that has nothing left of earlier versions: opened with the schema
 * that it has already, it isn't changed at every start.
 */
export async function openAccountDatabase(
  fileName: string,
  { isMigrated = false, isAttachmentSuspect = false } = {},
): Promise<SqlDatabase> {
  const options = (await replicaExtensions().prepareAccountDatabase?.(fileName, {
    isAttachmentSuspect,
  })) ?? {
    fileName,
    cacheSizeKb: cachePolicy.sqlite.cacheSizeKb,
  }
  const schema = isMigrated ? appSyncSchema : learningStorageBootstrapSchema
  return sql.openDatabase({ ...options, schema, neededAtStart: true })
}

/**
 * The shared file keeps its owner, so that the next account gets a file of its own. A file under an
 * unusual name stays known by it, or what is written into it after this would not be found again.
 */
export async function forgetFile(keyPrefix: string): Promise<void> {
  const otherAccounts = `${userDataPrefix}:accounts:`
  for (const key of await keyValue.getAllKeys()) {
    if (!key.startsWith(`${keyPrefix}:`)) continue
    if (key === `${userDataPrefix}:owner` || key === `${keyPrefix}:db-filename`) continue
    if (keyPrefix === userDataPrefix && key.startsWith(otherAccounts)) continue
    await keyValue.removeItem(key)
  }
}
