import type { StoredClipMaterial } from '@/learning/content/ClipMaterial'
import { appApi } from '@/lib/http/appApi'
import type { PlaybackGrant } from '@/lib/http/playbackSource'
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
  return (await appApi.learningFeedPage(body, signal)) as LearningFeedPage
}
