import { withConfirmedPlaybackWindow } from '@/learning/content/confirmedPlaybackWindow'
import { loadContentLanguages } from '@/learning/content/contentRequests'
import { learningVerticalPagination } from '@/learning/content/pagination'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import { copyLifetime, getCachedFeedState, KEPT_CURRENT_MS } from '@/learning/progress/feedState'
import { identityStateOf, type IdentityState } from '@/learning/progress/identityState'
import { PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { isFromEarlierDay } from '@/learning/progress/learningDay'
import { subscribeWordAnswers } from '@/learning/progress/learningEvents'
import { loadLearningReplica } from '@/learning/progress/learningReplica'
import { spaceCopies } from '@/learning/progress/spaceCopies'
import type { FeedEntry } from '@/learning/session/FeedEntry'
import { isPlayable } from '@/learning/session/sources/loadFeedEntry'
import {
  isFeedItem,
  requestFeedPage,
  type LearningFeedItem,
} from '@/learning/session/sources/requestFeedPage'
import { storeFeedPage } from '@/learning/session/sources/storeFeedPage'
import { asPublicId, asUuid } from '@/lib/ids/publicIds'
import { createListeners } from '@/lib/state/listeners'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { whenStartupSettled } from '@/lib/startup/startupMilestones'
import type { Stop } from '@/lib/state/stateScope'
import { WorkOwner } from '@/lib/work/workScheduler'
import { crypto } from '@/platform/crypto'
import { preparedRecallMaterial } from './recallItem'

/** The words that are due and can be asked, in the server's order, and their clips by identity id. */
export type RecallPool = {
  candidates: readonly IdentityState[]
  cards: Readonly<Record<string, readonly FeedEntry[]>>
}

const pools = spaceCopies<RecallPool>(PROGRESS_READS.recallPool)
const gathering = new WorkOwner()
const storing = new WorkOwner()
const waitBegan = createListeners()
let learnersWaiting = 0

/** Pools are gathered before anything else until the function that this gives is called. */
export function hurryRecallPool(): Stop {
  learnersWaiting += 1
  waitBegan.notify()
  gathering.promoteAll('current')
  return () => void (learnersWaiting -= 1)
}

/** Resolves after the start, or earlier if a learner waits for the pool. */
export function whenPoolMayBeGathered(): Promise<void> {
  if (learnersWaiting > 0) return Promise.resolve()
  return new Promise((resolve) => {
    const begin = () => {
      unsubscribe()
      resolve()
    }
    const unsubscribe = waitBegan.subscribe(begin)
    void whenStartupSettled().then(begin)
  })
}

/** For a learner who waits to review. */
export async function recallPool(spaceId: string, signal?: AbortSignal): Promise<RecallPool> {
  const stopHurry = hurryRecallPool()
  try {
    const pool = await recallPoolAhead(spaceId, signal)
    storing.promoteAll('current') // their clips are about to be shown
    return pool
  } finally {
    stopHurry()
  }
}

/** Before anyone has asked for a review. Other work, and the learner's own, comes first. */
export async function recallPoolAhead(spaceId: string, signal?: AbortSignal): Promise<RecallPool> {
  const assertCurrent = queryGuard(signal)
  const space = asUuid('spc_', spaceId) ?? spaceId
  const lifetime = copyLifetime(cachePolicy.query.staleMs)
  const { timeZone } = getCachedFeedState(space) ?? {}
  const pool = await getSessionQueryClient().fetchQuery<RecallPool>({
    queryKey: [PROGRESS_READS.recallPool, ...queryOwner(), spaceId],
    // Words fall due with the day.
    staleTime: (query) =>
      timeZone && isFromEarlierDay(query.state.dataUpdatedAt, timeZone) ? 0 : lifetime(query),
    gcTime: KEPT_CURRENT_MS, // nothing observes it
    queryFn: ({ signal: shared }) => pools.request(space, () => loadPool(spaceId, shared)),
  })
  assertCurrent()
  // Words that were marked as known since then aren't asked.
  const known = new Set(getCachedFeedState(space)?.masteredIds)
  const isOpen = ({ identityId }: IdentityState) => !known.has(asUuid('idn_', identityId) ?? '')
  return { ...pool, candidates: pool.candidates.filter(isOpen) }
}

async function loadPool(spaceId: string, signal: AbortSignal): Promise<RecallPool> {
  const assertCurrent = queryGuard(signal)
  const space = asUuid('spc_', spaceId)
  const [replica, languages] = await Promise.all([
    loadLearningReplica(spaceId),
    space && loadContentLanguages(space),
  ])
  assertCurrent()
  if (!replica || !languages) throw new Error('Learning state is unavailable.')

  const unasked = new Map(replica.items.map((word) => [word.identityId, word]))
  const cards: Record<string, readonly FeedEntry[]> = {}
  const limit = learningVerticalPagination.pageSize
  // Grows while it is walked. A cursor that comes a second time adds nothing, and ends the walk.
  const cursors = new Set<string | null>([null])
  for (const cursor of cursors) {
    const priority = learnersWaiting > 0 ? 'current' : 'maintenance'
    const page = await gathering.run(crypto.randomUuid(), priority, () =>
      requestFeedPage({ mode: 'recall', limit, cursor }, signal),
    )
    assertCurrent()
    const store = () => {
      assertCurrent()
      return storeFeedPage(spaceId, page, signal)
    }
    // Soon after a start the database is busy for seconds, and the number of words needn't wait for
    // it. Only a page in another language has to be stored before it can be read.
    const { supportLanguage } = languages
    const isReadable = (page.supportLanguage ?? supportLanguage) === supportLanguage
    if (isReadable) storing.defer(crypto.randomUuid(), store, 'maintenance')
    for (const item of isReadable ? page.items : await store()) {
      const word = unasked.get(asPublicId('idn_', item.identityId) ?? '')
      const entry = word && askableEntry(word, item)
      if (!entry) continue
      cards[word.identityId] = [entry]
      unasked.delete(word.identityId)
    }
    if (page.nextCursor) cursors.add(page.nextCursor)
  }
  return poolOf(cards)
}

/** In the order in which the cards were added. */
const poolOf = (cards: RecallPool['cards']): RecallPool => ({
  candidates: Object.values(cards).flatMap((entries) => entries.map(({ identity }) => identity)),
  cards,
})

// A pool may have many pages, and a word that was met changes nothing else in it.
subscribeWordAnswers((space, card, question) => {
  const { identities = [] } = getCachedFeedState(space) ?? {}
  const row = identities.find(({ identity_id }) => identity_id === card.identity_id)
  const word = row && identityStateOf(row, card)
  if (!word) return
  const entry = isFeedItem(question) && askableEntry(word, question)
  pools.patch(space, ({ cards }) => {
    const { [word.identityId]: _, ...others } = cards
    return poolOf(entry ? { ...cards, [word.identityId]: [entry] } : others)
  })
})

function askableEntry(word: IdentityState, item: LearningFeedItem): FeedEntry | null {
  const stored = withConfirmedPlaybackWindow(item.clipId, item.material)
  const material = projectClipMaterial(item.clipId, stored, word.identityId, new Set())
  if (!material || !isPlayable(material)) return null
  const entry = {
    identity: { ...word, revision: item.cardRevision },
    clip: { clipId: material.clipId, material, playback: item.playback },
  }
  return preparedRecallMaterial(entry) && entry
}
