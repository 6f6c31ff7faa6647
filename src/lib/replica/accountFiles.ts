import { appEnvironment } from '@/config/appEnvironment'
import { cachePolicy } from '@/lib/query/cachePolicy'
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
  { isMigrated = false } = {},
): Promise<SqlDatabase> {
  const options = (await replicaExtensions().prepareAccountDatabase?.(fileName)) ?? {
    fileName,
    cacheSizeKb: cachePolicy.sqlite.cacheSizeKb,
  }
  const schema = isMigrated ? appSyncSchema : learningStorageBootstrapSchema
  return sql.openDatabase({ ...options, schema, neededAtStart: true })
}
