import type { StoredClipMaterial } from '@/learning/content/ClipMaterial'
import { appApi } from '@/lib/app-api/appApi'
import type { PlaybackGrant } from '@/lib/http/playbackSource'
import { asRecord, isFilled } from '@/lib/valueChecks'
import type { FeedMode } from '../sessionState'

/** Words as the server chose them. Ids are UUIDs. */
export type LearningFeedPage = {
  items: readonly LearningFeedItem[]
  nextCursor?: string | null
  hasMore: boolean
  supportLanguage: string
}

export type LearningFeedItem = {
  identityId: string
  clipId: string
  /** "new" for a word that the learner hasn't met. */
  kind: string
  cardRevision: number
  material: StoredClipMaterial
  playback?: PlaybackGrant
}

type PageRequest = { mode: FeedMode | 'recall'; limit: number; cursor: string | null }

export async function requestFeedPage(request: PageRequest, signal: AbortSignal) {
  const body = { targetLanguage: 'ja', ...request }
  const page = await appApi.learningFeedPage(body, signal)
  if (!isFeedPage(page)) throw new Error('Invalid learning feed page.')
  return page
}

/** Materials, entries and grants are checked where they are used. */
function isFeedPage(value: unknown): value is LearningFeedPage {
  const { items, nextCursor } = asRecord(value)
  return typeof (nextCursor ?? '') === 'string' && Array.isArray(items) && items.every(isFeedItem)
}

export function isFeedItem(value: unknown): value is LearningFeedItem {
  const { identityId, clipId } = asRecord(value)
  return isFilled(identityId) && isFilled(clipId)
}
