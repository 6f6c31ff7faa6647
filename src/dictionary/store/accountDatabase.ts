import { cachePolicy } from '@/lib/query/cachePolicy'
import type { ReplicaExtensions } from '@/lib/replica/replicaExtensions'
import { LISTED } from '@/lib/replica/rowBatches'
import type { SqlDatabase, SqlOpenOptions } from '@/platform/sql/contract'
import { attachDictionary } from './dictionaryFile'
import { DICTIONARY_TABLES } from './dictionarySchema'
import { copyLegacyEntries, legacyPath, transactionWithLegacy } from './legacyDictionary'
import { HELD_IDENTITIES, trimStudyCache, USAGE_PREFIX } from './studyCache'

const MIGRATION_MARKER = 'dictionary-cache:migrate:v1'

/** What the replica needs to know of the dictionary. */
export const accountDictionary: ReplicaExtensions = {
  attachedTables: DICTIONARY_TABLES,
  prepareAccountDatabase,
  removeLegacyDictionaryIndex,
  migrateAccountDictionary,
  trimStudyCache,
}

export async function prepareAccountDatabase(
  fileName: string,
  { isAttachmentSuspect: isSuspect = false } = {},
): Promise<Omit<SqlOpenOptions, 'schema'>> {
  const file = { replicaFile: fileName, isSuspect }
  return {
    fileName,
    cacheSizeKb: cachePolicy.sqlite.cacheSizeKb,
    initializeConnection: (connection) => attachDictionary(connection, file),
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

/** Once for each account, takes the words that it refers to out of the dictionary of earlier versions. */
export async function migrateAccountDictionary(
  database: SqlDatabase,
  assertCurrent: () => void,
): Promise<void> {
  const marker = 'SELECT id FROM content_cache_entries WHERE id = ?'
  if (await database.getOptional(marker, [MIGRATION_MARKER])) return
  const legacy = await legacyPath()
  if (legacy) {
    const identities = await loadReferredIdentities(database)
    assertCurrent()
    await database.writeLock((connection) =>
      transactionWithLegacy(connection, legacy, async () => {
        const condition = `replace(s.identity_id, '-', '') IN ${LISTED}`
        await copyLegacyEntries(connection, condition, [JSON.stringify(identities)])
        assertCurrent()
      }),
    )
  }
  assertCurrent()
  await database.execute(
    'INSERT OR IGNORE INTO content_cache_entries (id, key, fetched_at) VALUES (?, ?, ?)',
    [MIGRATION_MARKER, MIGRATION_MARKER, Date.now()],
  )
}

/** Without their hyphens. */
async function loadReferredIdentities(database: SqlDatabase): Promise<string[]> {
  const rows = await database.getAll<{ identity: string }>(
    `${HELD_IDENTITIES} UNION SELECT key FROM content_cache_entries WHERE key GLOB ?`,
    [`${USAGE_PREFIX}*`],
  )
  // The key of a usage row ends with its identity, after a language that may have hyphens too.
  return rows.map(({ identity }) => identity.split(':').at(-1)!.replaceAll('-', ''))
}
