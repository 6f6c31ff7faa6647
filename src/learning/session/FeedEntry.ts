import type { ClipMaterial } from '@/learning/content/ClipMaterial'
import type { IdentityState } from '@/learning/progress/identityState'
import type { PlaybackGrant } from '@/lib/http/playbackSource'

export type FeedClip = { clipId: string; material: ClipMaterial; playback?: PlaybackGrant }

/** A word, with the clip that shows it. */
export type FeedEntry = {
  identity: IdentityState
  clip: FeedClip
  /** All of the word's clips that are known, `clip` among them. */
  clips?: readonly FeedClip[]
}

/** A clip's id or link, or a word, with one of its clips if it matters which. */
export type FeedReference = string | { identityId: string; clipId?: string }
