import { LISTED, type SqlWriter } from '@/lib/replica/rowBatches'
import { DICTIONARY_SCHEMA } from './dictionarySchema'

// Named in full: the file of an account that was last opened long ago has tables of these names too.
const ROWS = `${DICTIONARY_SCHEMA}.dictionary_search_rows`
const TERMS = `${DICTIONARY_SCHEMA}.dictionary_search_fts`

/** Gives each entry its terms in the full-text index. One that is there already keeps its row id. */
export async function indexDictionaryEntries(
  transaction: SqlWriter,
  entries: readonly { id: string; terms: string }[],
): Promise<void> {
  if (entries.length === 0) return
  const ids = JSON.stringify(entries.map(({ id }) => id))
  await transaction.execute(
    `INSERT OR IGNORE INTO ${ROWS} (entry_id) SELECT value FROM json_each(?)`,
    [ids],
  )
  await removeTerms(transaction, ids)
  await transaction.execute(
    `INSERT INTO ${TERMS} (rowid, terms)
     SELECT known.rowid, entry.value ->> 'terms'
     FROM json_each(?) AS entry JOIN ${ROWS} AS known ON known.entry_id = entry.value ->> 'id'`,
    [JSON.stringify(entries)],
  )
}

export async function removeDictionarySearchEntries(
  transaction: SqlWriter,
  entryIds: readonly string[],
): Promise<void> {
  if (entryIds.length === 0) return
  const ids = JSON.stringify(entryIds)
  await removeTerms(transaction, ids)
  await transaction.execute(`DELETE FROM ${ROWS} WHERE entry_id IN ${LISTED}`, [ids])
}

async function removeTerms(transaction: SqlWriter, ids: string): Promise<void> {
  await transaction.execute(
    `DELETE FROM ${TERMS} WHERE rowid IN (SELECT rowid FROM ${ROWS} WHERE entry_id IN ${LISTED})`,
    [ids],
  )
}
