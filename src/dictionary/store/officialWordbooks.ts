import { contentApi } from '@/lib/app-api/appApi'
import { AppApiError, isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { asUuid } from '@/lib/ids/publicIds'
import { queryGuard, queryOwner } from '@/lib/query/accountSession'
import { requestQuery } from '@/lib/query/requestQuery'
import { batchStudyContent } from '@/lib/replica/studyChanges'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { asRecord } from '@/lib/valueChecks'
import { retainStudyEntries } from './studyCache'
import { ensureStudyEntries } from './studyEntries'
import {
  isEntityTag,
  loadWordbookMembership,
  missingEntriesError,
  replaceWordbookMembership,
  type WordbookMembership,
  type WordbookSnapshot,
} from './wordbookMembership'
import { loadMissingIdentities } from './writeStudyEntries'

/** Loads the wordbooks one after another, and stops at the first failure. */
export async function ensureOfficialWordbooks(
  wordbookIds: readonly string[],
  supportLanguage: string,
): Promise<void> {
  for (const wordbookId of wordbookIds) await ensureOfficialWordbook(wordbookId, supportLanguage)
}

/** Brings a book's list of words up to date, with an entry for each. Offline, the one at hand will do. */
export async function ensureOfficialWordbook(
  wordbookId: string,
  supportLanguage: string,
): Promise<void> {
  const guard = queryGuard()
  const cached = await loadWordbookMembership(wordbookId, supportLanguage)
  guard()
  try {
    await requestQuery(
      ['official-wordbook', ...queryOwner(), wordbookId, supportLanguage],
      (signal) => install({ wordbookId, supportLanguage, cached }, signal),
    )
  } catch (error) {
    guard()
    const isNotFound = error instanceof AppApiError && error.status === 404
    if (!cached?.usable || !(isNotFound || isRecoverableNetworkError(error))) throw error
  }
}

type Book = { wordbookId: string; supportLanguage: string; cached: WordbookMembership | null }

async function install(book: Book, signal: AbortSignal): Promise<void> {
  const { wordbookId, supportLanguage, cached } = book
  const guard = queryGuard(signal)
  const answer = await contentApi.wordbook(wordbookId, cached?.etag, signal)
  guard()
  if (answer.kind === 'unchanged') return fillIn(book, guard)

  const replacement = { wordbookId, supportLanguage, expectedRevision: cached?.revision, guard }
  if (answer.kind === 'retired')
    return replaceWordbookMembership({ ...replacement, snapshot: null })

  const snapshot = decodeSnapshot(wordbookId, answer)
  // Until the list is stored, its words belong to no book, and a trim would take them away.
  const release = retainStudyEntries(snapshot.ids)
  try {
    await batchStudyContent(supportLanguage, async () => {
      await ensureStudyEntries(snapshot.ids, supportLanguage)
      guard()
      await replaceWordbookMembership({ ...replacement, snapshot })
    })
  } finally {
    release()
  }
}

/** The list is as it was, but its words may never have been fetched in this language. */
async function fillIn({ supportLanguage, cached }: Book, guard: () => void) {
  if (!cached?.etag) throw new Error('Wordbook returned 304 without a cached membership.')
  if (cached.complete) return
  await ensureStudyEntries(cached.ids, supportLanguage)
  guard()
  // The server may have no gloss for a word, and then the book goes without it.
  const wanted = { supportLanguage, needsGloss: false }
  const missing = await loadMissingIdentities(powerSyncDatabase, cached.ids, wanted)
  if (missing.length > 0) throw missingEntriesError()
}

function decodeSnapshot(
  wordbookId: string,
  { value, etag }: { value: unknown; etag: string | undefined },
): WordbookSnapshot {
  const { wordbookId: answeredId, identityIds: ids } = asRecord(value)
  const areIdentities =
    Array.isArray(ids) &&
    new Set(ids).size === ids.length &&
    ids.every((id) => typeof id === 'string' && asUuid('idn_', id) === id)
  if (answeredId !== wordbookId || !areIdentities || !isEntityTag(etag)) {
    throw new Error('Invalid wordbook response.')
  }
  return { ids, etag }
}
