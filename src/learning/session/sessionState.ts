import type { ClipMaterial } from '@/learning/content/ClipMaterial'
import type { DailyPlan } from '@/learning/progress/dailyPlan'
import type { LearningStep } from './LearningStep'

/** The day's plan, or new words beyond it. */
export type FeedMode = 'plan' | 'extra_new'

/** "committed" means queued for upload, and "skipped" that the word was marked as known instead. */
export type ReviewStatus = 'unreviewed' | 'pending' | 'committed' | 'error' | 'skipped'

export type ContinuationStatus = 'loading' | 'error' | 'empty'

/** One clip page of the home feed. */
export type StreamEntry = Readonly<{
  step: LearningStep
  material: ClipMaterial
  mediaStatus: 'idle' | 'loading' | 'ready' | 'error'
  mediaError?: Error
  /** Where the clip lies in a source that is only an excerpt. */
  playbackWindow?: { startMs: number; endMs: number }
  playerReady: boolean
  /** Its first frame was shown while it was selected. */
  firstFrameReady: boolean
  watchedToEnd: boolean
  /** The learner hadn't met the word when it came. */
  isNewWord: boolean
  /** The learner doesn't study this word, so leaving it records nothing. */
  readOnly: boolean
  reviewStatus: ReviewStatus
  /** It can't be shown now. */
  contentUnavailable: boolean
  /** Something of it is missing or stale, and is being fetched. */
  contentPending?: boolean
  contentError?: Error
  contentWithdrawn?: boolean
  staleResources?: readonly string[]
}>

export type ActiveSession = Readonly<{
  status: 'active'
  /** Another one after every start. */
  sessionId: string
  pages: readonly StreamEntry[]
  viewIndex: number
  mode: FeedMode
  daily?: DailyPlan
  /** How many extra batches were started, and at which page the last of them begins. */
  extraBatchIndex: number
  batchStartIndex: number
  /** A clip that was asked for is being opened. */
  feedOpening?: boolean
  /** Why that clip can't be shown, in the learner's words. */
  feedEmpty?: string
  transitionError?: Error
  reviewError?: Error
  /** The server had no other new word when it was last asked for some. */
  outOfNewWords?: boolean
  masteryPending?: boolean
}>

export type InactiveSession = Readonly<
  { status: 'idle' } | { status: 'starting' } | { status: 'error'; error: Error }
>

export type SessionState = InactiveSession | ActiveSession

export type SessionSnapshot =
  | InactiveSession
  | (ActiveSession & { continuationStatus?: ContinuationStatus; continuationError?: Error })

/** What screens other than the pager need. It doesn't change with every page and player report. */
export type LearningFlowState =
  | InactiveSession
  | (Omit<ActiveSession, 'pages' | 'viewIndex' | 'daily' | 'masteryPending'> & {
      activeClip: boolean
      mediaError?: Error
    })
