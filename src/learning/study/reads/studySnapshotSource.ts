import { interfaceLanguage } from '@/i18n/translator'
import { PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { learningOperationContracts } from '@/lib/operationContracts'
import { currentAccountId } from '@/lib/http/accessTokens'
import { appApi } from '@/lib/app-api/appApi'
import { asUuid, rowUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient, queryOwner } from '@/lib/query/accountSession'
import { createQueryRead, type ReadContract } from '@/lib/query/reads'
import {
  webAccountSnapshot,
  type AccountSnapshot,
  type AccountSnapshotEntry,
} from '@/lib/query/webAccountSnapshot'
import { asRecord } from '@/lib/valueChecks'
import { studyIdentity } from '../studyIdentity'
import { nativeStudyClaims, withClaims } from './studyClaims'
import type { StudyQueryScope } from './StudyPage'
import type { StudySnapshot, StudyWord } from './StudySnapshot'

type Optional = 'availableBooks' | 'saves'
type ServerSnapshot = Omit<StudySnapshot, Optional> & Partial<Pick<StudySnapshot, Optional>>

export const STUDY_SNAPSHOT_KEY = PROGRESS_READS.studySnapshot
export const STUDY_STALE_MS = learningOperationContracts.getStudySnapshot.resource.staleTime

/** An upload of changes to one of these outdates the server's copy. */
const SNAPSHOT_TABLES = [
  'manual_mastery',
  'vocabulary_saves',
  'personal_wordbooks',
  'personal_wordbook_members',
  'space_active_wordbooks',
]

/** The snapshot of a space, or that which the server computes for one book alone. */
export function studySnapshotSource(
  spaceId: string,
  bookId?: string | null,
): AccountSnapshot<StudySnapshot> {
  const space = asUuid('spc_', spaceId)
  const book = bookId ? rowUuid(bookId) : undefined
  const language = interfaceLanguage()
  return webAccountSnapshot<ServerSnapshot, StudySnapshot>({
    // By the UUIDs, so that callers who spell an id differently share one copy.
    key: [STUDY_SNAPSHOT_KEY, ...queryOwner(), space ?? spaceId, language, book ?? bookId ?? null],
    scope: space,
    tables: SNAPSHOT_TABLES,
    staleTime: STUDY_STALE_MS,
    outdatedAt: ({ nextRefreshAt }) => Date.parse(nextRefreshAt),
    async load(signal, previous) {
      if (!currentAccountId() || !space || book === null)
        throw new Error('Invalid vocabulary scope.')
      const answer = await appApi.studySnapshot(space, language, book, signal, previous?.etag)
      if (answer.value === undefined) return confirmed(previous, answer)
      return { value: decodeSnapshot(answer.value), etag: answer.etag }
    },
    readOverlay: nativeStudyClaims,
    project: (value, claims) => ({
      ...value,
      availableBooks: value.availableBooks ?? value.books,
      saves: value.saves ?? [],
      words: withClaims(value.words, claims),
    }),
  })
}

export const readStudySnapshot = (spaceId: string, bookId?: string | null) =>
  studySnapshotSource(spaceId, bookId).read(getSessionQueryClient())

/** Never fetches. */
export const cachedStudySnapshot = (spaceId: string): StudySnapshot | undefined =>
  studySnapshotSource(spaceId).cached(getSessionQueryClient())

/** The state of these words as it is now, in the snapshot's order. */
export async function loadChangedStudyWords(
  spaceId: string,
  identityIds: readonly string[],
  bookId?: string | null,
): Promise<StudyWord[]> {
  const wanted = new Set(identityIds.map((id) => asUuid('idn_', studyIdentity(id))))
  const { words } = await readStudySnapshot(spaceId, bookId)
  return words.filter(({ id }) => wanted.has(id))
}

type Preparation = {
  bookId?: string | null
  /** The dictionary has an entry of its own, so that it waits and fails apart from other lists. */
  forDictionary?: boolean
  /** Asks the server even when the copy at hand is new. */
  fresh?: boolean
}

/** Gives true once the snapshot is there. */
export function studyPreparationRead(
  spaceId: string,
  { bookId = null, forDictionary = false, fresh = false }: Preparation = {},
): ReadContract<true> {
  const snapshot = studySnapshotSource(spaceId, bookId)
  return createQueryRead<true>({
    queryKey: [...studyKey('study-prepare', spaceId), bookId, forDictionary, fresh],
    staleTime: 0,
    queryFn: ({ client, signal }) => snapshot.read(client, signal, fresh).then(() => true),
  })
}

export const studyKey = (name: string, spaceId: string) =>
  [name, ...queryOwner(), spaceId, interfaceLanguage()] as const

/** The meta of a query that is computed from a snapshot, and is to follow it and the study changes. */
export function studyMeta(scope: StudyQueryScope, { source }: AccountSnapshot<StudySnapshot>) {
  return { ...(scope.space && { study: scope }), webAccountSnapshotSource: source }
}

/** The copy at hand is still good, but time has passed and more words may be due. */
function confirmed(
  cached: AccountSnapshotEntry<ServerSnapshot> | undefined,
  { etag, asOf }: { etag?: string; asOf?: string },
) {
  if (!cached?.etag) throw new Error('Study returned 304 without a cached snapshot.')
  return { value: { ...cached.value, ...(asOf && { asOf }) }, etag: etag ?? cached.etag }
}

function decodeSnapshot(value: unknown): ServerSnapshot {
  const { words, books } = asRecord(value)
  if (!Array.isArray(words) || !Array.isArray(books)) throw new Error('Invalid study snapshot.')
  return value as ServerSnapshot
}
