import type { Query } from '@tanstack/react-query'
import { learningOperationContracts } from '@/lib/actions/operationContracts'
import { appApi } from '@/lib/http/appApi'
import { isRecoverableNetworkError } from '@/lib/http/errors'
import { asUuid } from '@/lib/ids/publicIds'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import type { ReviewRow } from './dailyCounts'
import type { LearningPhase } from './identityState'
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

export const FEED_STATE_KEY = 'account-feed-state'

let patches = 0

export function readFeedState(space: string): Promise<FeedState> {
  return getSessionQueryClient().fetchQuery(feedStateQuery(space))
}

export function feedStateQuery(space: string) {
  const owner = queryOwner()
  const client = getSessionQueryClient()
  const queryKey = [FEED_STATE_KEY, ...owner, space]
  return {
    queryKey,
    staleTime: learningOperationContracts.getStudySnapshot.resource.staleTime,
    // Nothing observes it, yet it is all that today's numbers rest on while the device is offline.
    gcTime: Infinity,
    networkMode: 'always' as const,
    async queryFn({ signal }: { signal: AbortSignal }): Promise<FeedState> {
      const assertCurrent = queryGuard(signal)
      const spaceUuid = asUuid('spc_', space)
      if (!owner[0] || !spaceUuid) throw new Error('A learning account is required.')
      try {
        const state = (await afterLastChange(() =>
          appApi.feedState(spaceUuid, signal),
        )) as FeedState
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

/** What the cache holds of a space, however old. */
export function getCachedFeedState(spaceUuid: string): FeedState | undefined {
  return cachedQueries(spaceUuid).find(({ state }) => state.data)?.state.data
}

/** Shows a change before the server's state has it. The copy's age stays as it was. */
export function patchFeedState(
  spaceUuid: string,
  change: (state: FeedState) => Partial<FeedState>,
): void {
  patches += 1
  for (const query of cachedQueries(spaceUuid)) {
    const { data } = query.state
    if (data) query.setState({ data: { ...data, ...change(data) } })
  }
}

/**
 * Asks the server again when the learner's state changed meanwhile. An answer that was on its way
 * may lack the change, and the cache would keep it as fresh in spite of any invalidation.
 */
export async function afterLastChange<T>(ask: () => Promise<T>): Promise<T> {
  for (;;) {
    const seen = patches
    const answer = await ask()
    if (seen === patches) return answer
  }
}

// Callers name a space by its public id or by its UUID, and each name has an entry of its own.
function cachedQueries(spaceUuid: string) {
  return getSessionQueryClient()
    .getQueryCache()
    .findAll({
      queryKey: [FEED_STATE_KEY, ...queryOwner()],
      predicate: ({ queryKey }) => asUuid('spc_', String(queryKey.at(-1))) === spaceUuid,
    }) as unknown as Query<FeedState>[]
}
