import type { ResourceVersions } from '@/lib/replica/resourceVersions'
import type { ClipTranscript, TranscriptToken } from './ClipTranscript'

/** A clip as the server describes it. Nothing in it has been checked: project it before showing it. */
export type StoredClipMaterial = Readonly<Record<string, unknown>>

export type ClipPoster = { digest: string; byteCount: number; width: number; height: number }

/** The work that a clip was cut from. */
export type ClipSource = {
  titles: { en: string; 'zh-CN': string; 'zh-Hant': string }
  season?: number
  episode?: number
}

/** A clip that is shown for one word. Ids are public ones ("clp_…", "idn_…"). */
export type ClipMaterial = {
  clipId: string
  resourceVersions: ResourceVersions
  poster?: ClipPoster
  source?: ClipSource
  transcript: Omit<ClipTranscript, 'tokens'> & { tokens: readonly WordToken[] }
  originalTextLength: number
  identityIds: readonly string[]
  mediaDigest?: string
  playbackStartMs?: number
  playbackEndMs?: number
  /** Empty when the server sent none. */
  contentProjectionDigest: string
  targetSubtitleId?: string
  isClipSaved: boolean
}

/** A token that is known to stand for a word. */
export type WordToken = TranscriptToken & { identityId: string; authorityKey: string }

/** Any stored clip, as far as it is needed to show it. */
export type ClipProjection = {
  contentProjectionDigest?: string
  clipId: string
  resourceVersions?: ResourceVersions
  poster?: ClipPoster
  source?: ClipSource
  transcript: ClipTranscript
  playbackUri?: string
  playbackStartMs?: number
  playbackEndMs?: number
}
