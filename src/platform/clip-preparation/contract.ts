import type { Picture } from '../image/contract'

export type MediaHeaders = Readonly<Record<string, string>>

export type CourseFeedbackCue =
  | 'correct'
  | 'incorrect'
  | 'fifth'
  | 'tenth'
  | 'choice'
  | 'retry'
  | 'normal'
  | 'perfect'
  | 'stats'
  | 'stats_pair'
  | 'opening'
  | 'next'
  | 'milestone'
  | 'today'

/** What the player does besides showing clips: its cache, its views into a clip, its short sounds. */
export type ClipPreparation = {
  /** Readies a window before a surface asks for it. The key goes to `cancelPreparation` in the end. */
  prepare(
    uri: string,
    startMs: number,
    endMs: number,
    headers: MediaHeaders,
    startup?: boolean,
  ): Promise<string | null>
  cancelPreparation(key: string): Promise<void>
  /** Replaces the list of what is fetched ahead. An empty one stops that. */
  preloadMedia(uris: readonly string[], options: Record<string, never>): Promise<void>
  /** Resolves when the media is in the cache. */
  downloadMedia(requestId: string, uri: string, headers: MediaHeaders): Promise<void>
  cancelMediaDownload(requestId: string): Promise<void>
  mediaCacheUsage(): Promise<{ bytes: number; reclaimableBytes: number }>
  clearMediaBytes(): Promise<void>

  /** One amplitude for every 30 ms. Empty for media without sound. */
  waveform(uri: string, headers: MediaHeaders): Promise<readonly number[]>
  /** One small picture for every second. */
  frames(uri: string, headers: MediaHeaders): Promise<readonly Picture[]>
  /** Lets the active surface loop this window instead of its own. */
  previewWindow(startMs: number, endMs: number, fromMs: number): Promise<void>

  /** The sound of a right or a wrong answer. */
  playFeedback(owner: string, correct: boolean): Promise<void>
  stopFeedback(owner: string): Promise<void>

  /** Whether `prepareCourseFeedback` can succeed at all. An older player has no course sounds. */
  courseFeedbackOffered: boolean
  /** Whether the cues outside of lessons are there too: "next", "milestone" and "today". */
  supportsCourseSoundSet(): boolean
  supportsCourseCompletionVideo: boolean
  /** False: the sounds are unavailable, and nothing may be played. */
  prepareCourseFeedback(owner: string): Promise<boolean>
  playCourseFeedback(owner: string, cue: CourseFeedbackCue): Promise<void>
  stopCourseFeedback(owner: string): Promise<void>
  releaseCourseFeedback(owner: string): Promise<void>
}
