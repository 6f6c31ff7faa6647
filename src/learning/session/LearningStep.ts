import type { ClipProjection } from '@/learning/content/ClipMaterial'
import type { FeedClip, FeedEntry } from './FeedEntry'

/** What one page of a feed shows. */
export type LearningStep = {
  /** The word's event id on its first page, and that with a colon and the clip id on the others. */
  stepId: string
  target: { targetId: string; writtenForm: string; reading?: string }
  /** Source and poster are there only while the page can be played. */
  clip: ClipProjection & { playbackHeaders?: Record<string, string> }
  isClipSaved: boolean
  question: { type: 'no_question' }
}

/** What is needed to review a page. All pages of a word share the id of its learning event. */
export type TargetContract = {
  eventId: string
  identityId: string
  clipId: string
  presentationMode: 'no_question'
  contentProjectionDigest: string
  tokens: readonly { tokenId: string; surface: string }[]
  /** The word with this page's clip. */
  card: FeedEntry & { clips: readonly FeedClip[] }
  step: LearningStep
}
