import { appEnvironment } from '@/config/appEnvironment'
import { cachePolicy } from '@/lib/query/cachePolicy'
import type { ReplicaExtensions } from '@/lib/replica/replicaExtensions'
import { sql } from '@/platform/sql'
import type { SqlDatabase, SqlOpenOptions } from '@/platform/sql/contract'

/** The name under which every connection to an account's file has the dictionary attached. */
export const DICTIONARY_SCHEMA = 'dictionary'

export const DICTIONARY_TABLES = [
  'cache_study_entries',
  'cache_study_members',
  'cache_study_packages',
] as const

// One file for all accounts of the device.
const FILE_NAME = `${encodeURIComponent(appEnvironment.storageNamespace)}-dictionary.db`
// A new file has version 0. What a later version of the application wrote must not be touched.
const NEWEST_VERSION = 1

/** What the replica needs to know of the dictionary. */
export const accountDictionary: ReplicaExtensions = {
  attachedTables: DICTIONARY_TABLES,
  prepareAccountDatabase,
  removeLegacyDictionaryIndex,
}

export async function prepareAccountDatabase(
  fileName: string,
): Promise<Omit<SqlOpenOptions, 'schema'>> {
  const dictionary = await sql.attachableName(FILE_NAME)
  return {
    fileName,
    cacheSizeKb: cachePolicy.sqlite.cacheSizeKb,
    async initializeConnection(connection) {
      const attached = await connection.getAll<{ name: string }>('PRAGMA database_list')
      if (attached.some(({ name }) => name === DICTIONARY_SCHEMA)) return
      await connection.execute(`ATTACH DATABASE ? AS ${DICTIONARY_SCHEMA}`, [dictionary])
      const { user_version: version } = await connection.get<{ user_version: number }>(
        `PRAGMA ${DICTIONARY_SCHEMA}.user_version`,
      )
      if (version > NEWEST_VERSION) throw new Error('Unsupported dictionary cache schema.')
    },
  }
}

/** Earlier versions kept the search index in the account's own file. */
export async function removeLegacyDictionaryIndex(database: SqlDatabase): Promise<void> {
  // Looked for first: in the browser two writes that change nothing are felt at every start.
  const tables = await database.getAll<{ name: string }>(
    `SELECT name FROM main.sqlite_master
     WHERE type = 'table' AND name IN ('dictionary_search_fts', 'dictionary_search_rows')`,
  )
  for (const { name } of tables) await database.execute(`DROP TABLE IF EXISTS main.${name}`)
}
