/*
 * Supplies the recordings of one personal word book to the account that is signed in. The handle
 * carries what the query client holds and a `refresh`, which restores the index saved on the
 * device if none is in memory and then has it checked with the server by its etag. Guards are
 * called again after the waits, since the account may have changed meanwhile. A refresh that fails
 * gives undefined.
 */
import { appApi } from '@/lib/app-api/appApi'
import { requireNetwork } from '@/lib/errors/requestErrors'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { accountDeviceSetting } from '@/lib/device/deviceSettings'
import { asRecord, isFilled, isRecord } from '@/lib/valueChecks'
import {
  PRONUNCIATION_TTL_MS,
  type PronunciationIndex,
  type PronunciationIndexHandle,
} from './publishedPronunciationIndex'
import { isPronunciationRecording } from './speechRecording'

export const PRONUNCIATION_WORDBOOK = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/

/**
 * `verifiedAt` also moves on when the server confirms an index without sending it again.
 */
type PersonalPronunciationIndex = Required<PronunciationIndex> & { verifiedAt: number }
type Book = { space: string; bookId: string }

/** The recordings of a book that the learner keeps. It belongs to the account, as the book does. */
export function personalWordbookIndex(
  scope: string,
  bookId: string,
): PronunciationIndexHandle | undefined {
  const owner = queryOwner()
  const [accountId, sessionId] = owner
  const space = asUuid('spc_', scope)
  if (!accountId || !sessionId || !space || !PRONUNCIATION_WORDBOOK.test(bookId)) return undefined
  // Taken with the handle, so that it stands for the owner of that moment and not of a later
  // `refresh`.
  const guard = queryGuard()
  const client = getSessionQueryClient()
  // The owner is part of the key, which keeps accounts and sessions apart.
  const queryKey = ['personal-wordbook-pronunciation', ...owner, space, bookId]
  const known = () => client.getQueryData<PersonalPronunciationIndex>(queryKey)

  const refresh = async () => {
    guard()
    const setting = accountDeviceSetting(accountId, {
      key: `personal-wordbook-pronunciation:${space}:${bookId}`,
      defaultValue: null,
      decode: decodeSavedIndex,
    })
    if (!known()) {
      const saved = await setting.get().catch(() => null)
      guard()
      // Another refresh may have filled the entry during the read, hence the second look. Keeping
      // the saved time lets an old copy count as stale, so that it is fetched anew.
      if (saved && !known()) client.setQueryData(queryKey, saved, { updatedAt: saved.verifiedAt })
    }
    // Read before the fetch: a known index is returned without waiting, and the new one serves
    // later calls.
    const before = known()
    const fetched = client.fetchQuery({
      queryKey,
      staleTime: PRONUNCIATION_TTL_MS,
      retry: false,
      networkMode: 'always',
      meta: { webAccountSnapshotTables: ['personal_wordbooks', 'personal_wordbook_members'] },
      async queryFn({ signal }) {
        const assertCurrent = queryGuard(signal)
        const index = await fetchIndex({ space, bookId }, known(), signal)
        assertCurrent()
        // A failed save costs only the copy on the device, not the index just fetched.
        await setting
          .set(index)
          .commit()
          .catch(() => {})
        assertCurrent()
        return index
      },
    })
    // If `before` is returned, nobody awaits the fetch, and its failure would be an unhandled
    // rejection.
    fetched.catch(() => {})
    return before ?? fetched
  }
  return { saved: known(), refresh: () => refresh().catch(() => undefined) }
}

async function fetchIndex(
  { space, bookId }: Book,
  known: PersonalPronunciationIndex | undefined,
  signal: AbortSignal,
): Promise<PersonalPronunciationIndex> {
  requireNetwork()
  const answer = await appApi.personalWordbookPronunciations(space, bookId, signal, known?.etag)
  // An answer without a value keeps the known recordings. If there are none, the check below
  // fails.
  const { recordings, etag } = answer.value
    ? { recordings: asRecord(answer.value).recordings, etag: answer.etag }
    : { recordings: known?.recordings, etag: answer.etag ?? known?.etag }
  // One invalid recording is enough to refuse the whole index.
  if (etag && isRecord(recordings) && Object.values(recordings).every(isPronunciationRecording)) {
    return { recordings, etag, verifiedAt: Date.now() }
  }
  throw new Error('Invalid personal wordbook pronunciation index.')
}

function decodeSavedIndex(value: unknown): PersonalPronunciationIndex | null {
  // The default of the setting, when nothing has been saved yet.
  if (value === null) return null
  const { recordings, etag, verifiedAt } = asRecord(value)
  const isDated = typeof verifiedAt === 'number' && Number.isFinite(verifiedAt)
  if (isRecord(recordings) && isFilled(etag) && isDated) return { recordings, etag, verifiedAt }
  throw new Error('Invalid saved pronunciation index.')
}
