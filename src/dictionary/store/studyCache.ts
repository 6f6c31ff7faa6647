import { batchesOf } from '@/lib/batchesOf'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { LISTED, type SqlReader, type SqlWriter } from '@/lib/replica/rowBatches'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { createRetainCounts } from '@/lib/retainCounts'
import { removeDictionarySearchEntries } from './dictionaryIndex'

/** The account notes when it last used an entry, under this, the language and the identity. */
export const USAGE_PREFIX = 'study-entry:'

/** The words that the account has saved, marked or collected, without their hyphens. */
export const HELD_IDENTITIES = ['vocabulary_saves', 'manual_mastery', 'personal_wordbook_members']
  .map(
    (table) =>
      `SELECT replace(identity_id, '-', '') AS identity FROM ${table} WHERE identity_id IS NOT NULL`,
  )
  .join(' UNION ')

const retainCounts = createRetainCounts()

/** Keeps the entries of these words from being trimmed, until the returned function is called. */
export function retainStudyEntries(identityIds: readonly string[]): () => void {
  return retainCounts.retain(identityIds.map(identityKey))
}

export const retainStudyEntry = (identityId: string) => retainStudyEntries([identityId])

/** Records a use. One that comes soon after the last writes nothing. */
export async function touchStudyEntries(
  transaction: SqlWriter,
  identityIds: readonly string[],
  supportLanguage: string,
): Promise<void> {
  const { entryBatchSize, sweepMs } = cachePolicy.study
  const now = Date.now()
  const keys = [...new Set(identityIds)].map((id) => `${USAGE_PREFIX}${supportLanguage}:${id}`)
  for (const batch of batchesOf(keys, entryBatchSize)) {
    await transaction.execute(
      `INSERT OR REPLACE INTO content_cache_entries (id, key, fetched_at)
       SELECT used.value, used.value, ? FROM json_each(?) AS used
       WHERE NOT EXISTS
         (SELECT 1 FROM content_cache_entries WHERE id = used.value AND fetched_at > ?)`,
      [now, JSON.stringify(batch), now - sweepMs],
    )
  }
}

/** What the entries take up that belong to no wordbook and that the account doesn't hold. */
export async function studyCacheUsage(
  kept: readonly string[] = [],
): Promise<{ bytes: number; reclaimableBytes: number }> {
  const entries = await loadTransientEntries(powerSyncDatabase)
  return { bytes: sizeOf(entries), reclaimableBytes: sizeOf(removable(entries, kept)) }
}

/** Removes the least recently used of those entries until they fit. Gives the bytes removed. */
export async function trimStudyCache(
  budget: number = cachePolicy.study.transientBytes,
  kept: readonly string[] = [],
): Promise<number> {
  return powerSyncDatabase.writeTransaction(async (transaction) => {
    const entries = await loadTransientEntries(transaction)
    let total = sizeOf(entries)
    const removed: TransientEntry[] = []
    for (const entry of removable(entries, kept)) {
      if (total <= budget) break
      removed.push(entry)
      total -= entry.bytes
    }
    if (removed.length > 0) await remove(transaction, removed)
    return sizeOf(removed)
  })
}

type TransientEntry = { id: string; identityId: string; usageKey: string; bytes: number }

const MEASURED = ['word', 'reading', 'gloss', 'senses', 'forms', 'search_document', 'extensions']
const USAGE_KEY = `'${USAGE_PREFIX}' || entry.support_language || ':' || entry.identity_id`

/** The least recently used come first. */
function loadTransientEntries(store: SqlReader): Promise<TransientEntry[]> {
  return store.getAll<TransientEntry>(`
    SELECT entry.id, entry.identity_id AS identityId, ${USAGE_KEY} AS usageKey,
      ${MEASURED.map((name) => `coalesce(octet_length(entry.${name}), 0)`).join(' + ')} AS bytes
    FROM cache_study_entries AS entry
    LEFT JOIN content_cache_entries AS usage ON usage.id = ${USAGE_KEY}
    WHERE entry.package_revision IS NULL
      AND NOT EXISTS (
        SELECT 1 FROM cache_study_members AS member
        WHERE member.identity_id = entry.identity_id
          AND member.support_language IN ('und', entry.support_language))
      AND replace(entry.identity_id, '-', '') NOT IN (${HELD_IDENTITIES})
    ORDER BY coalesce(usage.fetched_at, 0), entry.id`)
}

function removable(entries: readonly TransientEntry[], kept: readonly string[]): TransientEntry[] {
  const spared = new Set([...retainCounts.keys(), ...kept.map(identityKey)])
  return entries.filter(({ identityId }) => !spared.has(identityKey(identityId)))
}

async function remove(transaction: SqlWriter, entries: readonly TransientEntry[]): Promise<void> {
  const ids = entries.map(({ id }) => id)
  await transaction.execute(`DELETE FROM cache_study_entries WHERE id IN ${LISTED}`, [
    JSON.stringify(ids),
  ])
  await transaction.execute(`DELETE FROM content_cache_entries WHERE id IN ${LISTED}`, [
    JSON.stringify(entries.map(({ usageKey }) => usageKey)),
  ])
  await removeDictionarySearchEntries(transaction, ids)
}

const sizeOf = (entries: readonly TransientEntry[]) =>
  entries.reduce((sum, { bytes }) => sum + bytes, 0)

/** The same for a public id and a UUID. */
const identityKey = (id: string) => id.replace(/^idn_/, '').replaceAll('-', '')
