/*
 * Keeps which words belong to an official wordbook: one package row per book with its revision and
 * word count, and one member row per word. Loading compares the two and looks up the entry of each
 * member, to tell how far the book can be used. Replacing swaps all rows of a book in one
 * transaction, provided that its revision is still the one the caller saw, and announces the
 * change afterwards.
 */
import { replaceRows, type SqlReader } from '@/lib/replica/rowBatches'
import { publishStudyChange } from '@/lib/replica/studyChanges'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { loadMissingIdentities } from './writeStudyEntries'

/** What the device holds of an official wordbook. */
export type WordbookMembership = {
  ids: readonly string[]
  /** Every word has its gloss in the learner's language. */
  complete: boolean
  /** Every word is there in some language: enough to go on with while the server is out of reach. */
  usable: boolean
  /**
   * Either the entity tag of the snapshot or the mark of a retired book.
   */
  revision: string
  etag: string | undefined
}

export type WordbookSnapshot = { ids: readonly string[]; etag: string }

/** Which words are in a book doesn't depend on the language. Rows of earlier versions name one. */
const ANY_LANGUAGE = 'und'
/**
 * Has no quotation marks, so isEntityTag refuses it and a retired book never gives an etag.
 */
const RETIRED = 'retired'

export const isEntityTag = (text: unknown): text is string =>
  typeof text === 'string' && /^(W\/)?"[^"]+"$/.test(text)

export const missingEntriesError = () => new Error('The wordbook is missing dictionary entries.')

export function loadWordbookMembership(
  wordbookId: string,
  supportLanguage: string,
): Promise<WordbookMembership | null> {
  // One transaction for both queries, so that the word count and the members come from the same
  // state.
  return powerSyncDatabase.readTransaction(async (transaction) => {
    const installed = await loadPackage(transaction, wordbookId)
    if (!installed) return null
    const members = await transaction.getAll<{ id: string; cached: number; hasHead: number }>(
      `SELECT member.identity_id AS id,
         EXISTS (SELECT 1 FROM cache_study_entries
           WHERE identity_id = member.identity_id AND support_language = ? AND gloss <> '') AS cached,
         EXISTS (SELECT 1 FROM cache_study_entries WHERE identity_id = member.identity_id) AS hasHead
       FROM cache_study_members AS member
       WHERE member.wordbook_id = ? AND member.support_language = ?
       ORDER BY member.identity_id`,
      [supportLanguage, wordbookId, installed.support_language],
    )
    const { revision } = installed
    // With 500 words noted and 499 member rows the book is neither complete nor usable, and its
    // etag is held back. A retired book has 0 of 0 and so counts as whole, which is why `usable`
    // also looks at the revision.
    const isWhole = members.length === installed.entry_count
    return {
      ids: members.map(({ id }) => id),
      complete: isWhole && members.every(({ cached }) => cached),
      usable: isWhole && revision !== RETIRED && members.every(({ hasHead }) => hasHead),
      revision,
      etag: isWhole && isEntityTag(revision) ? revision : undefined,
    }
  })
}

type Replacement = {
  wordbookId: string
  supportLanguage: string
  /** Null for a book that the server has retired. */
  snapshot: WordbookSnapshot | null
  /** Nothing is written when another install has changed the book since this was read. */
  expectedRevision: string | undefined
  guard: () => void
}

export async function replaceWordbookMembership(replacement: Replacement): Promise<void> {
  const { wordbookId, supportLanguage, snapshot, expectedRevision, guard } = replacement
  const ids = snapshot?.ids ?? []
  const book = { wordbook_id: wordbookId, support_language: ANY_LANGUAGE }
  const id = `${wordbookId}:${ANY_LANGUAGE}`
  const isReplaced = await powerSyncDatabase.writeTransaction(async (transaction) => {
    guard()
    // Undefined on both sides when the book isn't installed yet, so a first install passes.
    if ((await loadPackage(transaction, wordbookId))?.revision !== expectedRevision) return false
    const wanted = { supportLanguage, needsGloss: false }
    // An entry in this language is enough, with or without a gloss. Throwing here leaves the
    // former membership in place, as nothing has been deleted yet.
    if ((await loadMissingIdentities(transaction, ids, wanted)).length > 0) {
      throw missingEntriesError()
    }
    // Goes by the book alone, so rows that name a language are removed along with those under
    // ANY_LANGUAGE.
    await transaction.execute('DELETE FROM cache_study_members WHERE wordbook_id = ?', [wordbookId])
    await transaction.execute('DELETE FROM cache_study_packages WHERE wordbook_id = ?', [
      wordbookId,
    ])
    await replaceRows(
      transaction,
      'cache_study_members',
      ids.map((identity_id) => ({ id: `${id}:${identity_id}`, ...book, identity_id })),
    )
    await replaceRows(transaction, 'cache_study_packages', [
      { id, ...book, revision: snapshot?.etag ?? RETIRED, entry_count: ids.length },
    ])
    // The last chance to undo: if the session has changed during the writes, the error rolls back
    // the deletions and the new rows together.
    guard()
    return true
  })
  if (!isReplaced) return
  guard()
  publishStudyChange({ kind: 'scope' })
}

/**
 * The comparison in ORDER BY is 0 for ANY_LANGUAGE and 1 otherwise, so that row wins over one
 * naming a language. The id settles ties.
 */
function loadPackage(store: SqlReader, wordbookId: string) {
  return store.getOptional<{ support_language: string; revision: string; entry_count: number }>(
    `SELECT support_language, revision, entry_count FROM cache_study_packages
     WHERE wordbook_id = ? ORDER BY support_language <> ?, id LIMIT 1`,
    [wordbookId, ANY_LANGUAGE],
  )
}
