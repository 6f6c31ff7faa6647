import { isRecord } from '@/lib/valueChecks'

// What the lesson page may ask of the application that shows it.

export const COURSE_HOST_VERSION = 1
export const COURSE_EXIT_FOX_CHUNK_BYTES = 128 * 1024
export const COURSE_EXIT_FOX_MAX_BYTES = 2 * 1024 * 1024

export type CourseHostMethod = (typeof METHODS)[number]

export type CourseHostRequest = {
  version: typeof COURSE_HOST_VERSION
  /** The page as it was loaded last. */
  session: string
  /** Comes back with the reply. */
  id: string
  method: CourseHostMethod
  /** Each method checks its own. */
  params?: unknown
}

export type CourseFeedbackCue = (typeof FEEDBACK_CUES)[number]

const METHODS = [
  'media',
  'audio',
  'haptic',
  'claim-coach',
  'complete',
  'exit',
  'report',
  'exit-fox',
] as const
const FEEDBACK_CUES = [
  'correct',
  'incorrect',
  'fifth',
  'tenth',
  'choice',
  'retry',
  'normal',
  'perfect',
  'stats',
  'stats_pair',
] as const
const MOST_CHARACTERS = 1_000_000
const LONGEST_ID = 100

export function parseHostRequest(text: string, session: string): CourseHostRequest {
  if (text.length > MOST_CHARACTERS) throw new Error('Course message exceeds size limit')
  const request: unknown = JSON.parse(text)
  const isRequest =
    isRecord(request) &&
    request.version === COURSE_HOST_VERSION &&
    request.session === session &&
    typeof request.id === 'string' &&
    request.id.length <= LONGEST_ID &&
    METHODS.some((method) => method === request.method)
  if (!isRequest) throw new Error('Invalid course message')
  return request as CourseHostRequest
}

/** Whether the page may have this sound played. */
export function isCourseFeedbackCue(value: unknown): value is CourseFeedbackCue {
  return FEEDBACK_CUES.some((cue) => cue === value)
}
