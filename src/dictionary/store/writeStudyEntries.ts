/*
 * Writes dictionary entries into the cache and reads them back by identity. Each batch is compared
 * with the stored rows, and only the differing entries are replaced and indexed for search, within
 * the transaction of the caller. The use of all the entries is recorded at the end, so with three
 * entries of which one has changed, one is written and returned but three are touched.
 */
import { batchesOf } from '@/lib/batchesOf'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { LISTED, replaceRows, type SqlReader, type SqlWriter } from '@/lib/replica/rowBatches'
import type { DictionaryEntry } from './dictionaryEntry'
import { dictionaryEntryRow, type DictionaryEntryRow } from './dictionaryEntryRow'
import { indexDictionaryEntries } from './dictionaryIndex'
import { touchStudyEntries } from './studyCache'

const { entryBatchSize } = cachePolicy.study

/**
 * Stores valid entries, and gives the identities of those that were new or had changed. `check`
 * runs before each batch, and ends the writing by throwing.
 */
export async function writeStudyEntries(
  transaction: SqlWriter,
  entries: readonly DictionaryEntry[],
  supportLanguage: string,
  check: () => void = () => {},
): Promise<string[]> {
  const written: string[] = []
  for (const batch of batchesOf(entries, entryBatchSize)) {
    check()
    const rows = await loadEntryRows(transaction, idsOf(batch), supportLanguage)
    // Looked up by identity, because the query promises no order and leaves out words without a
    // row.
    const stored = new Map(rows.map((row) => [row.identity_id, row]))
    const changed = batch.flatMap((entry) => {
      const before = stored.get(entry.id)
      // Keeps the package revision of a stored row. Without it the entry would become one that
      // trimStudyCache may remove.
      const after = dictionaryEntryRow(entry, supportLanguage, before?.package_revision ?? null)
      return before && isSame(before, after.row) ? [] : [after]
    })
    await replaceRows(
      transaction,
      'cache_study_entries',
      changed.map(({ row }) => row),
    )
    await indexDictionaryEntries(
      transaction,
      changed.map(({ row, terms }) => ({ id: row.id, terms })),
    )
    written.push(...changed.map(({ row }) => row.identity_id))
  }
  await touchStudyEntries(transaction, idsOf(entries), supportLanguage)
  return written
}

export function loadEntryRows(
  store: SqlReader,
  identityIds: readonly string[],
  supportLanguage: string,
): Promise<DictionaryEntryRow[]> {
  return store.getAll<DictionaryEntryRow>(
    `SELECT * FROM cache_study_entries WHERE identity_id IN ${LISTED} AND support_language = ?`,
    [JSON.stringify(identityIds), supportLanguage],
  )
}

/**
 * The given words without an entry in this language, or without a gloss in it. Keeps their order.
 */
export async function loadMissingIdentities(
  store: SqlReader,
  identityIds: readonly string[],
  { supportLanguage, needsGloss }: { supportLanguage: string; needsGloss: boolean },
): Promise<string[]> {
  // The key of json_each is the position in the list, which keeps the order. An id given twice
  // comes back twice.
  const rows = await store.getAll<{ id: string }>(
    `SELECT wanted.value AS id FROM json_each(?) AS wanted
     WHERE NOT EXISTS (
       SELECT 1 FROM cache_study_entries
       WHERE identity_id = wanted.value AND support_language = ?
         ${needsGloss ? "AND gloss <> ''" : ''})
     ORDER BY wanted.key`,
    [JSON.stringify(identityIds), supportLanguage],
  )
  return rows.map(({ id }) => id)
}

/**
 * Compares the columns of the new row only, leaving out the id. The comparison is strict:
 * undefined against a stored null counts as a change.
 */
function isSame(stored: DictionaryEntryRow, row: DictionaryEntryRow): boolean {
  return Object.entries(row).every(
    ([column, value]) => column === 'id' || Reflect.get(stored, column) === value,
  )
}

const idsOf = (entries: readonly DictionaryEntry[]) => entries.map(({ id }) => id)
