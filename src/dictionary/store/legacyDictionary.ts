import { dictionaryIndexTerms } from '@/dictionary/text/dictionarySearch'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { LISTED, type SqlWriter } from '@/lib/replica/rowBatches'
import { attachedFiles } from '@/platform/attached-files'
import { indexDictionaryEntries } from './dictionaryIndex'
import { DICTIONARY_SCHEMA } from './dictionarySchema'

// Earlier versions shipped the whole dictionary as one file. It is read, and never changed.

export const LEGACY_DICTIONARY_MANIFEST = Object.freeze({
  fileSha256: '33f5409c1feee61ee8b23e01e3de86bd736ad88876177ebe53154ed53a85f567',
})
export const LEGACY_FILE = `dictionary/${LEGACY_DICTIONARY_MANIFEST.fileSha256}.sqlite`

export async function legacyPath(): Promise<string | null> {
  return (await attachedFiles.exists(LEGACY_FILE)) ? attachedFiles.nameOf(LEGACY_FILE) : null
}

/** One transaction, during which the file at `legacy`, if any, is attached as `legacy_dictionary`. */
export async function transactionWithLegacy(
  connection: SqlWriter,
  legacy: string | null,
  work: () => Promise<void>,
): Promise<void> {
  if (legacy) await connection.execute('ATTACH ? AS legacy_dictionary', [legacy])
  try {
    await connection.execute('BEGIN IMMEDIATE')
    await work()
    await connection.execute('COMMIT')
  } catch (error) {
    await connection.execute('ROLLBACK').catch(() => {}) // some errors end the transaction themselves
    throw error
  } finally {
    if (legacy) await connection.execute('DETACH legacy_dictionary')
  }
}

/** Takes over the installed wordbooks with their words, and the words that were fetched one by one. */
export async function seedFromLegacy(connection: SqlWriter): Promise<void> {
  for (const table of ['cache_study_packages', 'cache_study_members']) {
    await connection.execute(
      `INSERT INTO ${DICTIONARY_SCHEMA}.${table} SELECT * FROM legacy_dictionary.${table}`,
    )
  }
  await copyLegacyEntries(
    connection,
    `s.package_revision IS NULL OR EXISTS (
      SELECT 1 FROM ${DICTIONARY_SCHEMA}.cache_study_members AS member
      WHERE member.identity_id = s.identity_id AND member.support_language = s.support_language)`,
  )
}

type LegacyEntry = { id: string; support_language: string; search_document: string }

/** Copies the entries `s` that meet an SQL condition and aren't in the dictionary yet. */
export async function copyLegacyEntries(
  connection: SqlWriter,
  condition: string,
  parameters: readonly unknown[] = [],
): Promise<void> {
  const { entryBatchSize } = cachePolicy.study
  let entries: LegacyEntry[] = []
  do {
    entries = await connection.getAll<LegacyEntry>(
      `SELECT id, support_language, search_document FROM legacy_dictionary.cache_study_entries AS s
       WHERE (${condition}) AND id > ?
         AND id NOT IN (SELECT id FROM ${DICTIONARY_SCHEMA}.cache_study_entries)
       ORDER BY id LIMIT ?`,
      [...parameters, entries.at(-1)?.id ?? '', entryBatchSize],
    )
    await connection.execute(
      `INSERT INTO ${DICTIONARY_SCHEMA}.cache_study_entries
       SELECT id, identity_id, support_language, NULL, word, reading, gloss, senses, forms,
         search_document, authority_key, definition_source, pitch_accent, extensions
       FROM legacy_dictionary.cache_study_entries WHERE id IN ${LISTED}`,
      [JSON.stringify(entries.map(({ id }) => id))],
    )
    await indexDictionaryEntries(
      connection,
      entries.map(({ id, search_document, support_language }) => ({
        id,
        terms: dictionaryIndexTerms(JSON.parse(search_document), support_language),
      })),
    )
  } while (entries.length === entryBatchSize)
}
