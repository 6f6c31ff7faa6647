import type { ReactNode } from 'react'
import type { ConfirmMastery } from '@/feed/actions/mastery/MasteryAction'
import type { FeedAudience } from '@/learning/session/feedObservation'
import type { LearningStep } from '@/learning/session/LearningStep'

export type LearningFlowScreenProps = {
  step: LearningStep
  /** "" for a guest. */
  spaceId: string
  userId?: string | null
  feedAudience?: FeedAudience
  /** This is the pager's selected page. */
  active?: boolean
  /** The feed itself is on the screen. */
  visible?: boolean
  prepared?: boolean
  moving?: boolean
  /** The step's review is settled: nothing is saved from it. */
  readOnly?: boolean
  /** The word can't be marked as mastered now. */
  disabled?: boolean
  contentUnavailable?: boolean
  contentWithdrawn?: boolean
  staleResources?: readonly string[]
  mediaError?: Error | null
  persistenceError?: string | null
  onRetryMedia?: () => void
  onRetryPersistence?: () => void
  /** Where the clip lies in the delivered media, when that is cut differently from the clip's own. */
  playbackWindow?: { startMs: number; endMs: number }
  headerLeading?: ReactNode
  canReviseWindow?: boolean
  onPreviewWindow?: (startMs: number, endMs: number, fromMs: number) => Promise<unknown>
  onWindowSaved?: (
    startMs: number,
    endMs: number,
    previousStartMs: number,
    previousEndMs: number,
  ) => Promise<unknown>
  onReady?: () => void
  onReleased?: () => void
  onFirstFrame?: () => void
  /** At the end of every pass. */
  onPlaybackEnded: () => void
  onPlaybackError: (error: Error) => void
  /** The learner sees a failure, or that the clip was withdrawn. */
  onUnavailableDisplayed?: () => void
  onConfirmMastery: ConfirmMastery
  /** Given for a guest: every action of a learner then calls it instead. */
  onRequireAccount?: () => void
  onClipReported?: (clipId: string) => void
  onOverlayVisibilityChange?: (open: boolean) => void
}
