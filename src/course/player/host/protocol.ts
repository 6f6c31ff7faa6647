// What the application and the lesson page say to each other. Every record also has `version` 1.
import type { CourseEnvelope } from '@/course/model/courseEnvelope'
import type { SubtitleChunk, SubtitlePart } from '@/playback/subtitles/japaneseSubtitleChunks'

/** From the application to the page. */
export type CourseHostRecord =
  CourseInitMessage | CourseActivityMessage | CourseVideoEventMessage | CourseHostReply

export type CourseInitMessage = { type: 'init'; environment: CourseEnvironment }
export type CourseActivityMessage = { type: 'activity'; session: string; active: boolean }
export type CourseVideoEventMessage = {
  type: 'course-video-event'
  session: string
  id: string
  event: CourseVideoEvent
}
export type CourseHostReply = {
  type?: undefined
  session: string
  id: string
  result?: unknown
  error?: string
}

/** What the page runs with. An ability that the application lacks is left out. */
export type CourseEnvironment = {
  session: string
  lesson: CourseEnvelope
  /** Stays while the lesson is open, also when the page is loaded again. */
  attemptId?: string
  /** The page's last "run", or null. An application that leaves this field out takes no "run". */
  run?: unknown
  language: string
  messages?: Readonly<Record<string, string>>
  colors: Readonly<Record<string, string>>
  appearance: 'light' | 'dark'
  fontScale: number
  safeArea: { top: number; left: number; right: number }
  active: boolean
  canPractice: boolean
  coachLimits: true
  productGrading?: true
  nativeCourseFeedback: boolean
  nativeCourseSoundSet?: true
  nativeCourseSpeech: true
  nativeCourseVideo?: true
  nativeCourseCompletionVideo?: true
  packagedExitFox?: true
}

/** The page asks for a video beneath it. An id stays with one video. */
export type CourseVideoControl = {
  id: string
  bounds: { left: number; top: number; width: number; height: number }
  paused: boolean
  rate: number
} & (
  { kind?: undefined; cardId: string; materialId: string } | { kind: 'completion'; asset: string }
)

export type CourseVideoEvent =
  /** How the player stands. It is "paused" or "playing" only when somebody else has seen to that. */
  | { kind: 'status'; status: string }
  /** In the times of the material. */
  | { kind: 'position'; positionMs: number }
  | { kind: 'geometry'; width: number; height: number }
  | { kind: 'frame' }
  | { kind: 'error' }

/** The answer to "media". Start and end are those of an excerpt that is stored on its own. */
export type CourseMedia = {
  uri?: string
  expiresAt?: number
  startMs?: number
  endMs?: number
  transcript: CoursePageTranscript | null
}

export type CoursePageTranscript = {
  targetText: string
  translation?: string
  chunks: readonly SubtitleChunk[] | null
  tokens: readonly CoursePageToken[]
}

export type CoursePageToken = {
  id: string
  text: string
  reading?: string
  romanization?: string
  timing?: { startMs: number; endMs: number }
  explanation?: SubtitlePart['explanation']
}

export type ExitFoxChunk = { totalBytes: number; base64: string }

/** What a browser's lesson plays, by "card id/material id". */
export type CoursePreview = {
  media: Readonly<Record<string, CourseMedia>>
  audio: Readonly<Record<string, { uri: string }>>
}
