import type { ReactNode } from 'react'
import type { AudioVisual } from '@/feed/clip/AudioCues'
import type { RecallItem } from '@/learning/recall/recallItem'
import type { RecallResponse } from '@/learning/recall/recallSession'
import type { FeedClip } from '@/learning/session/FeedEntry'
import type { PlaybackSource } from '@/lib/http/playbackSource'
import type { SubtitleFrameListeners } from '@/playback/subtitles/useSubtitleFrame'

/** Where a question stands in its round. */
export type RecallQuestionState = {
  item: RecallItem
  /** On a page that shows a further example in place of the question's clip. */
  extraClip?: FeedClip
  response?: RecallResponse
  /** What the learner has claimed, before it is recorded. */
  draftRecalled?: boolean
  revealed: boolean
}

/** What a page is told by its pager. */
export type RecallPagerProps = RecallQuestionState & {
  /** The learner sees this page, and nothing lies over it. */
  active: boolean
  moving: boolean
  /** An answer is being saved. */
  busy: boolean
  headerLeading?: ReactNode
  nextLabel?: string
  onClaim?: (recalled: boolean) => void
  onUndoWrong?: () => void
  onNext: () => void
}

export type RecallPageProps = RecallPagerProps & {
  /** In place of `onClaim`: records the judgement at once, and tells whether that worked. */
  onAnswer?: (recalled: boolean) => Promise<boolean>

  media?: PlaybackSource
  mediaError?: string
  /** The clip has changed since the question was made of it. */
  materialStale?: boolean
  mediaAttempt: number
  /** An overlay of the page has paused the clip. */
  paused?: boolean
  onRetryMedia: () => void
  onPlaybackError?: (error: Error) => void
  onBufferingChange?: (buffering: boolean) => void
  onPlaybackIntentChange?: (intent: boolean) => void

  wordVideoPaused?: boolean
  wordSpeaking?: boolean
  audioVisual?: AudioVisual
  onReplayWord: () => void
  onWordPauseTap?: () => void

  revealedTargetHeader?: ReactNode
  lookupOverlay?: ReactNode
  subtitleSelectedKey?: string
  subtitleFocusedKey?: string
  onSubtitleSelect?: SubtitleFrameListeners['onSelect']
  onSubtitleFrameChange?: SubtitleFrameListeners['onFrameChange']
}
