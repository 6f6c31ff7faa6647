import { installFeedPage } from '@/learning/content/installContent'
import { learningVerticalPagination } from '@/learning/content/pagination'
import { projectClipMaterial } from '@/learning/content/projectClipMaterial'
import type { DailyPlan } from '@/learning/progress/dailyPlan'
import { loadDailyPlan } from '@/learning/progress/dailyProgress'
import { loadLearningReplica, type LearningReplica } from '@/learning/progress/learningReplica'
import { AppApiError, requireNetwork } from '@/lib/http/errors'
import { asPublicId } from '@/lib/ids/publicIds'
import type { FeedEntry } from '../FeedEntry'
import type { FeedMode } from '../sessionState'
import { requestFeedPage, type LearningFeedItem } from './requestFeedPage'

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

/** The result of one pull. */
export type FeedSelection = {
  replica: LearningReplica
  daily: DailyPlan
  mode: FeedMode
  items: readonly FeedEntry[]
  /** Null at the end. */
  cursor: { remote: string } | null
  hasMore: boolean
}

export async function fetchFeedSelection(
  context: FeedPullInput['context'],
  cursor: string | null,
  signal: AbortSignal,
): Promise<FeedSelection> {
  requireNetwork()
  const { pageSize } = learningVerticalPagination
  const { spaceId, requested: mode, batchLimit = pageSize } = context
  const limit = Math.min(Math.max(batchLimit, 1), pageSize)
  const [page, replica] = await Promise.all([
    requestFeedPage({ mode, limit, cursor }, signal).catch((error: unknown) => {
      if (cursor === null || !isCursorExpired(error)) throw error
      return requestFeedPage({ mode, limit, cursor: null }, signal)
    }),
    loadLearningReplica(spaceId),
  ])
  signal.throwIfAborted()
  if (!replica) throw new Error('Learning replica unavailable.')
  await installFeedPage(spaceId, page, signal)
  const daily = await loadDailyPlan(spaceId, replica)
  signal.throwIfAborted()

  const isContinued = mode !== 'extra_new'
  return {
    replica,
    daily,
    mode,
    items: entriesOf(page.items, replica, context),
    cursor: isContinued && page.nextCursor ? { remote: page.nextCursor } : null,
    hasMore: isContinued && page.hasMore,
  }
}

const isCursorExpired = (error: unknown) =>
  error instanceof AppApiError && error.code === 'LEARNING_FEED_CURSOR_EXPIRED'

/** One entry for each word that is studied and isn't on the feed. */
function entriesOf(
  items: readonly LearningFeedItem[],
  replica: LearningReplica,
  issued: FeedPullInput['context'],
): FeedEntry[] {
  const words = new Set(issued.issuedIdentityIds)
  const clips = new Set(issued.issuedClipIds)
  return items.flatMap((item) => {
    const identityId = asPublicId('idn_', item.identityId)
    const identity = replica.items.find((word) => word.identityId === identityId)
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
