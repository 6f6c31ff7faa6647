/** A Japanese word, phrase or sentence to be spoken. */
export type SpeechRequest = {
  text: string
  /** In kana. Without one, the text is read as it is written. */
  reading?: string
  language?: string
  identityId?: string
  /** Takes nothing but approved recordings. */
  standard?: boolean
  /** When the server can record the text on demand, uses that recording or none. */
  lazyOnly?: boolean
  /** Keeps the recording until the learner clears the storage. */
  persist?: boolean
  courseLessonId?: string
  wordbookIds?: readonly string[]
  personalWordbooks?: { scope: string; ids: readonly string[] }
  clip?: ClipPronunciation
  pitchAccent?: string
  /** The learner has asked, so an earlier failure doesn't count. */
  bypassBackoff?: boolean
  context?: string
  noSystemFallback?: boolean
}

/** What a player takes: a text, a sound that is known by its address, or one recorded kana. */
export type PlayableSpeech =
  SpeechRequest | { uri: string; context?: string } | { kana: string; context?: string }

/** One version of the subtitles of a clip. */
export type ClipPronunciation = {
  clipId: string
  mediaDigest: string
  subtitleId: string
  resourceVersion: string | number
}

export const SPEECH_LANGUAGE = 'ja-JP'
