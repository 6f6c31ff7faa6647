import type { DailyStudyProgress } from '@/learning/progress/dailyProgress'
import type { RecallRequest } from '@/learning/recall/recallSession'
import type { LearningFlow } from '@/learning/session/useLearningFlow'
import type { VideoWaitHandle } from '@/learning/session/videoWait'
import type { SelectedBook } from './counts/bookNames'

export type LearningPagerInputs = {
  flow: LearningFlow
  spaceId: string
  userId: string | null
  /** The home feed is on the screen. */
  visible: boolean
  dailyProgress: DailyStudyProgress | null
  selectedBooks: readonly SelectedBook[]
  /** Null in learn mode. */
  recallRequest: RecallRequest | null
  /** The feed has shown something real: a frame, or why there is none. */
  onVisualReady: () => void
  /** These two report on the wait for a video that began when the learner came to the feed. */
  onVideoStage?: VideoWaitHandle['stage']
  onVideoResult?: VideoWaitHandle['finish']
  onRecallStart?: (limit: number | null) => void
  onRecallExit: () => void
  onRecallCompleted: (requestId: string) => void
  onOpenBooks?: () => void
}
