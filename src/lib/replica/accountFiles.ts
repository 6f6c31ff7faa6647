import { appEnvironment } from '@/config/appEnvironment'
import { cachePolicy } from '@/lib/query/client'
import { sql } from '@/platform/sql'
import type { SqlDatabase } from '@/platform/sql/contract'
import { replicaExtensions } from './replicaExtensions'
import { learningStorageBootstrapSchema } from './schema'

export const userDataPrefix = `${appEnvironment.storageNamespace}:user-data-v2`

/** The file of the first account on the device. Every other account gets one of its own. */
export const SHARED_FILE = 'pelto-learning.db'

export const accountPrefix = (accountId: string): string =>
  `${userDataPrefix}:accounts:${encodeURIComponent(accountId)}`

export const accountFile = (
  accountId: string,
  namespace: string = appEnvironment.storageNamespace,
): string => `pelto-learning-${encodeURIComponent(namespace)}-${encodeURIComponent(accountId)}.db`

export async function openAccountDatabase(fileName: string): Promise<SqlDatabase> {
  const options = (await replicaExtensions().prepareAccountDatabase?.(fileName)) ?? {
    fileName,
    cacheSizeKb: cachePolicy.sqlite.cacheSizeKb,
  }
  return sql.openDatabase({ ...options, schema: learningStorageBootstrapSchema })
}
