import { learningVerticalPagination } from '@/learning/content/pagination'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import type { DailyPlan } from '@/learning/progress/dailyPlan'
import { loadDailyPlan } from '@/learning/progress/dailyProgress'
import { pendingLearningEvents } from '@/learning/progress/learningEvents'
import { DAILY_READS, invalidateReads, PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { loadLearningReplica, type LearningReplica } from '@/learning/progress/learningReplica'
import { AppApiError, requireNetwork } from '@/lib/errors/requestErrors'
import { asPublicId } from '@/lib/ids/publicIds'
import type { FeedEntry } from '../FeedEntry'
import type { FeedMode } from '../sessionState'
import { requestFeedPage, type LearningFeedItem } from './requestFeedPage'
import { storeFeedPage } from './storeFeedPage'
import { whenBookChoiceIsSent } from './whenBookChoiceIsSent'

export const FIRST_PULL = 0
export const CONTINUATION_PULL = 2

export type FeedPullInput = {
  request: { pullType: typeof FIRST_PULL | typeof CONTINUATION_PULL }
  context: {
    spaceId: string
    requested: FeedMode
    batchLimit?: number
    /** A new word isn't shown with one of these. */
    issuedClipIds: readonly string[]
    /** Words that are still on the feed. */
    issuedIdentityIds: readonly string[]
  }
}

/** The first page that the device keeps comes without the learner's words. */
export type FeedReplica = LearningReplica | Pick<LearningReplica, 'timeZone' | 'mediaBaseUrl'>

/** The result of one pull. */
export type FeedSelection = {
  replica: FeedReplica
  daily: DailyPlan
  mode: FeedMode
  items: readonly FeedEntry[]
  /** Null at the end. */
  cursor: { remote: string } | null
  hasMore: boolean
}

type PullContext = FeedPullInput['context']

export async function fetchFeedSelection(
  given: PullContext,
  cursor: string | null,
  signal: AbortSignal,
): Promise<FeedSelection> {
  requireNetwork()
  await whenBookChoiceIsSent(signal)
  const context = await withPendingWords(given)
  if (cursor !== null) {
    try {
      return await fetchPage(context, cursor, signal)
    } catch (error) {
      if (!isCursorExpired(error)) throw error
    }
  }
  const selection = await fetchFromBeginning(context, signal)
  // Nothing continues an extra batch: the next one begins again.
  return context.requested === 'extra_new'
    ? { ...selection, cursor: null, hasMore: false }
    : selection
}

/** The server would choose a word again whose event it hasn't heard of yet. */
async function withPendingWords(context: PullContext): Promise<PullContext> {
  const events = await pendingLearningEvents(context.spaceId).catch(() => [])
  const idsOf = (prefix: string, name: 'identityId' | 'clipId') =>
    events.flatMap((event) => asPublicId(prefix, event[name]) ?? [])
  return {
    ...context,
    issuedIdentityIds: [...context.issuedIdentityIds, ...idsOf('idn_', 'identityId')],
    issuedClipIds: [...context.issuedClipIds, ...idsOf('clp_', 'clipId')],
  }
}

/** The server begins with words that the feed may show already. Those are passed over. */
async function fetchFromBeginning(context: PullContext, signal: AbortSignal) {
  const { requested, batchLimit, issuedClipIds } = context
  const wanted = requested === 'extra_new' ? limitOf(batchLimit) : 1
  const items: FeedEntry[] = []
  let selection = await fetchPage(context, null, signal)
  items.push(...selection.items)
  // A page falls short only if it held an issued word, so there are no more such pages than words.
  for (let passed = 0; passed < issuedClipIds.length; passed += 1) {
    if (items.length >= wanted || !selection.cursor) break
    selection = await fetchPage(context, selection.cursor.remote, signal)
    items.push(...selection.items)
  }
  return { ...selection, items: requested === 'extra_new' ? items.slice(0, wanted) : items }
}

async function fetchPage(
  context: PullContext,
  cursor: string | null,
  signal: AbortSignal,
): Promise<FeedSelection> {
  const { spaceId, requested: mode, batchLimit } = context
  const [page, known] = await Promise.all([
    requestFeedPage({ mode, limit: limitOf(batchLimit), cursor }, signal),
    loadLearningReplica(spaceId),
  ])
  signal.throwIfAborted()
  // The cached words may be from before the learner chose other wordbooks, or finished the day on
  // another device. The page isn't.
  const isEmpty = cursor === null && page.items.length === 0
  const isBehind =
    known &&
    (isEmpty
      ? expectsNewWords(await loadDailyPlan(spaceId, known))
      : page.items.some((item) => !wordOf(item, known)))
  if (isBehind) invalidateReads({ first: [PROGRESS_READS.feedState], anywhere: DAILY_READS })
  const replica = isBehind ? await loadLearningReplica(spaceId) : known
  if (!replica) throw new Error('Learning replica unavailable.')
  const items = await storeFeedPage(spaceId, page, signal)
  const daily = await loadDailyPlan(spaceId, replica)
  signal.throwIfAborted()

  return {
    replica,
    daily,
    mode,
    items: entriesOf(items, replica, context),
    cursor: page.nextCursor ? { remote: page.nextCursor } : null,
    hasMore: page.hasMore,
  }
}

export const expectsNewWords = ({ remainingNew, complete, dueCount }: DailyPlan) =>
  remainingNew > 0 && !complete && dueCount === 0

const limitOf = (batchLimit = learningVerticalPagination.pageSize) =>
  Math.min(Math.max(batchLimit, 1), learningVerticalPagination.pageSize)

function wordOf(item: LearningFeedItem, replica: LearningReplica) {
  const identityId = asPublicId('idn_', item.identityId)
  return replica.items.find((word) => word.identityId === identityId)
}

const isCursorExpired = (error: unknown) =>
  error instanceof AppApiError && error.code === 'LEARNING_FEED_CURSOR_EXPIRED'

/** One entry for each word that is studied and isn't on the feed. */
function entriesOf(
  items: readonly LearningFeedItem[],
  replica: LearningReplica,
  issued: PullContext,
): FeedEntry[] {
  const words = new Set(issued.issuedIdentityIds)
  const clips = new Set(issued.issuedClipIds)
  return items.flatMap((item) => {
    const identity = wordOf(item, replica)
    if (!identity || words.has(identity.identityId)) return []
    const material = projectClipMaterial(item.clipId, item.material, identity.identityId, new Set())
    if (!material || (item.kind === 'new' && clips.has(material.clipId))) return []
    words.add(identity.identityId)
    clips.add(material.clipId)
    return {
      identity: { ...identity, revision: item.cardRevision },
      clip: { clipId: material.clipId, material, playback: item.playback },
    }
  })
}
