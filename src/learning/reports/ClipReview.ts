import type { PlaybackWindow } from '@/lib/actions/playbackWindow'

/** What a manager is told of a clip. */
export type ClipReview = {
  /** Whether learners are shown it. */
  qualified: boolean
  openReporterCount: number
  reasons: readonly { reason: string; count: number; latestNote?: string | null }[]
  /** Not checked yet. */
  playbackWindow?: PlaybackWindow | null
}
