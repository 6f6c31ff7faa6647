/*
 * Fills and renews the cached dictionary entries of single words. Callers name the words,
 * loadMissingIdentities leaves those still lacking a gloss, and fetchEntries brings them in
 * batches; refreshStudyEntry asks again for an entry that may already be stored. Both routes read
 * from the server first, then open a write transaction that looks at the stored rows again, and
 * publish a study change only after it has ended. A session guard taken before the first wait is
 * called again after each one.
 */
import { batchesOf } from '@/lib/batchesOf'
import { currentAccountId } from '@/lib/http/accessTokens'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { requestQuery } from '@/lib/query/requestQuery'
import { publishStudyChange } from '@/lib/replica/studyChanges'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { readDictionaryContent } from './dictionaryContent'
import type { DictionaryEntry } from './dictionaryEntry'
import { loadEntryRows, loadMissingIdentities, writeStudyEntries } from './writeStudyEntries'

/** Fetches the words that have no gloss in this language yet. The server may not know some of them. */
export async function ensureStudyEntries(
  identityIds: readonly string[],
  supportLanguage: string,
): Promise<void> {
  // Repeated ids are dropped first, because the query gives one row for each id it is handed,
  // duplicates included.
  const missing = await loadMissingIdentities(powerSyncDatabase, [...new Set(identityIds)], {
    supportLanguage,
    needsGloss: true,
  })
  for (const batch of batchesOf(missing, cachePolicy.study.entryBatchSize)) {
    // The key carries the owner, the language and the very ids of the batch: ids a and b in German
    // end in "entries:de:a,b". Another batch or another language therefore has a key of its own.
    const key = ['study-entry-request', ...queryOwner(), `entries:${supportLanguage}:${batch}`]
    await requestQuery(key, () => fetchEntries(batch, supportLanguage))
  }
}

export async function ensureSavedStudyEntries(
  spaceUuid: string,
  supportLanguage: string,
): Promise<void> {
  // Any row in this language counts as present here, even one with an empty gloss, so only saved
  // words without a row are passed on.
  const saves = await powerSyncDatabase.getAll<{ id: string }>(
    `SELECT save.identity_id AS id FROM vocabulary_saves AS save
     WHERE save.space_id = ? AND NOT EXISTS (
       SELECT 1 FROM cache_study_entries
       WHERE identity_id = save.identity_id AND support_language = ?)`,
    [spaceUuid, supportLanguage],
  )
  await ensureStudyEntries(
    saves.map(({ id }) => id),
    supportLanguage,
  )
}

/** Asks for one entry again, unless that was done a moment ago. False when the server has none. */
export async function refreshStudyEntry(
  identityId: string,
  supportLanguage: string,
): Promise<boolean> {
  const guard = contentSessionGuard()
  return getSessionQueryClient().query({
    queryKey: refreshKey(identityId, supportLanguage),
    staleTime: cachePolicy.query.staleMs,
    retry: false,
    // Runs only when the last result is older than staleMs. Until then the stored true or false is
    // given back without a request.
    async queryFn({ signal }) {
      // Read before the request, as the state against which the row is compared once the answer is
      // there.
      const before = await loadEntryRows(powerSyncDatabase, [identityId], supportLanguage)
      guard()
      const entries = await readDictionaryContent([identityId], supportLanguage, signal)
      guard()
      if (entries.length === 0) return false
      const written = await powerSyncDatabase.writeTransaction(async (transaction) => {
        guard()
        const now = await loadEntryRows(transaction, [identityId], supportLanguage)
        // The entry was written while the request was under way, and may be newer than the answer.
        if (JSON.stringify(now) !== JSON.stringify(before)) return []
        // An empty result above still leads to true below: it means that the server has the entry,
        // not that something was written.
        return writeStudyEntries(transaction, entries, supportLanguage, guard)
      })
      guard()
      publishStudyChange({ kind: 'content', language: supportLanguage, identityIds: written })
      return true
    },
  })
}

/** For entries that have just come from the server: a refresh would bring nothing new. */
export function markDictionaryEntriesFresh(
  entries: readonly DictionaryEntry[],
  supportLanguage: string,
): void {
  const client = getSessionQueryClient()
  // Sets the result that refreshStudyEntry would have stored, so a refresh within staleMs returns
  // true at once.
  for (const { id } of entries) client.setQueryData(refreshKey(id, supportLanguage), true)
}

async function fetchEntries(ids: readonly string[], supportLanguage: string): Promise<void> {
  const guard = contentSessionGuard()
  const entries = await readDictionaryContent(ids, supportLanguage)
  guard()
  const written = await powerSyncDatabase.writeTransaction(async (transaction) => {
    guard()
    const wanted = { supportLanguage, needsGloss: true }
    // Asked again inside the transaction, since another request may have stored some of these
    // words meanwhile. Those are left as they are.
    const missing = new Set(await loadMissingIdentities(transaction, ids, wanted))
    const needed = entries.filter(({ id }) => missing.has(id))
    return writeStudyEntries(transaction, needed, supportLanguage)
  })
  guard()
  // Covers all the entries received, including those that were not needed, since each of them is
  // as new as the answer.
  markDictionaryEntriesFresh(entries, supportLanguage)
  publishStudyChange({ kind: 'content', language: supportLanguage, identityIds: written })
}

/**
 * Shared by the refresh and by markDictionaryEntriesFresh. The two must build the same key, or
 * marking an entry would not hold back its refresh.
 */
const refreshKey = (identityId: string, supportLanguage: string) => [
  'dictionary-entry-refresh',
  ...queryOwner(),
  supportLanguage,
  identityId,
]

/**
 * Must be called before the first await, because it fixes the owner and the sign-in state at that
 * moment. A guard made while signed out throws whenever it is called, even if someone signs in
 * later. Thrown inside a transaction, the error also undoes its writes.
 */
function contentSessionGuard(): () => void {
  const assertOwner = queryGuard()
  const isSignedIn = currentAccountId() !== null
  return () => {
    assertOwner()
    if (!isSignedIn) throw new Error('Content belongs to an ended account session.')
  }
}
