import type { QueryKey } from '@tanstack/react-query'
import { learningOperationContracts } from '@/lib/operationContracts'
import { appApi } from '@/lib/app-api/appApi'
import { isRecoverableNetworkError } from '@/lib/errors/requestErrors'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { subscribeUploadedTables } from '@/lib/replica/uploadedTables'
import type { ReviewRow } from './dailyCounts'
import type { LearningPhase } from './identityState'
import { PROGRESS_READS, renewWords } from './invalidateReads'
import { spaceCopies } from './spaceCopies'
import type { ListeningEntry } from './studyTime'

/** The server's view of a learning space. Ids are hyphenated UUIDs. */
export type FeedState = {
  accountId: string
  timeZone: string
  /** Chosen, and not in effect yet. */
  pendingTimeZone?: string | null
  supportLanguage: string
  dailyNewTarget: number
  /** Null stands for no cap, absence for the default one. */
  dailyReviewCap?: number | null
  identities: readonly IdentityRow[]
  cards: readonly CardRow[]
  masteredIds: readonly string[]
  knownIdentityIds: readonly string[]
  introduced: readonly ReviewRow[]
  recalls?: readonly ReviewRow[]
  /** Moments of study. */
  streak: readonly string[]
  listening: readonly ListeningEntry[]
  listeningTotalMs?: number
  /** Whether the server's answers to learning events say what these have changed. */
  tellsChanges?: boolean
}

export type IdentityRow = {
  identity_id: string
  written_form: string
  reading?: string | null
  authority_key: string
}

export type CardRow = {
  identity_id: string
  phase: LearningPhase
  due_at?: string | null
  due_queue?: string | null
  stability?: number | null
  difficulty?: number | null
  scheduled_days?: number | null
  scheduled_secs?: number | null
  remaining_steps?: number | null
  reps?: number | null
  lapses?: number | null
  last_review_at?: string | null
  revision?: number | null
}

const copies = spaceCopies<FeedState>(PROGRESS_READS.feedState)

/** What the cache holds of a space, however old. */
export const getCachedFeedState = copies.get
/** Shows a change before the server's next state has it. */
export const patchFeedState = copies.patch
/** The same, also over states that are still to come, until the server has heard of the change. */
export const holdInFeedState = copies.hold

export function readFeedState(space: string): Promise<FeedState> {
  return getSessionQueryClient().fetchQuery(feedStateQuery(space))
}

export function feedStateQuery(space: string) {
  const owner = queryOwner()
  const client = getSessionQueryClient()
  const queryKey = [PROGRESS_READS.feedState, ...owner, space]
  return {
    queryKey,
    staleTime: copyLifetime(learningOperationContracts.getStudySnapshot.resource.staleTime),
    // Nothing observes it, yet it is all that today's numbers rest on while the device is offline.
    gcTime: Infinity,
    networkMode: 'always' as const,
    async queryFn({ signal }: { signal: AbortSignal }): Promise<FeedState> {
      const assertCurrent = queryGuard(signal)
      const spaceUuid = asUuid('spc_', space)
      if (!owner[0] || !spaceUuid) throw new Error('A learning account is required.')
      try {
        const ask = () => appApi.feedState(spaceUuid, signal) as Promise<FeedState>
        const state = await copies.request(spaceUuid, ask)
        assertCurrent()
        return state
      } catch (error) {
        assertCurrent()
        const cached = client.getQueryData<FeedState>(queryKey)
        if (cached && isRecoverableNetworkError(error)) return cached
        throw error
      }
    },
  }
}

/**
 * The longer lifetime. Until it ends, work on other devices may be missing, and words that fell
 * due.
 */
export const KEPT_CURRENT_MS = 5 * 60_000

const CHOICE_TABLES = ['space_active_wordbooks', 'personal_wordbooks']
const BOOK_TABLES = [...CHOICE_TABLES, 'personal_wordbook_members', 'learning_spaces']
/** The tables that change when the learner marks words or chooses others. */
export const WORD_TABLES = ['manual_mastery', ...BOOK_TABLES]

// Marks need no new copy: they are shown in the one at hand.
let booksUploadedAt = 0
subscribeUploadedTables((tables) => {
  if (tables.some((table) => BOOK_TABLES.includes(table))) booksUploadedAt = Date.now()
  // A word that is added to a book can wait. Other books change today's numbers.
  if (tables.some((table) => CHOICE_TABLES.includes(table))) renewWords()
})

/**
 * How long a copy of a space's words may serve. It grows with the vocabulary, so it is kept for
 * longer than usual while the answers to learning events keep it current.
 */
export const copyLifetime =
  (usualMs: number) =>
  ({ queryKey, state }: { queryKey: QueryKey; state: { dataUpdatedAt: number } }): number => {
    const { tellsChanges } = copies.get(asUuid('spc_', String(queryKey.at(-1))) ?? '') ?? {}
    const isKeptCurrent = tellsChanges && state.dataUpdatedAt > booksUploadedAt
    return isKeptCurrent ? KEPT_CURRENT_MS : usualMs
  }
