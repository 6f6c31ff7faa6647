import type { RubySegment } from '../../src/learning/content/ClipTranscript.ts'

export const LANGUAGES = ['en', 'zh-CN', 'zh-Hant'] as const
export type Language = (typeof LANGUAGES)[number]
export type Translated = Record<Language, string>

export const LEVELS = ['N5', 'N4', 'N3', 'N2', 'N1'] as const
export type Level = (typeof LEVELS)[number]

/** Everything there is to learn. All ids are hyphenated UUIDs that stay the same between builds. */
export type Content = {
  books: readonly ContentBook[]
  /** The taught words, and every other word that is said anywhere. */
  words: readonly ContentWord[]
  clips: readonly ContentClip[]
  /** Every MP3: of the words, the clips' lines and what only the lessons say. */
  recordings: readonly Recording[]
  /** The WAV files that the application also packages, by hiragana. */
  kana: Readonly<Record<string, MediaFile>>
  /** Videos, posters, recordings and kana, by digest. */
  files: ReadonlyMap<string, ServedFile>
}

export type MediaFile = { digest: string; bytes: number }
export type ServedFile = MediaFile & { path: string; type: string }
export type Recording = MediaFile & { text: string; reading: string; voice: string }
export type Timing = { startMs: number; endMs: number }

export type ContentBook = {
  id: string
  /** Such as "ja-jlpt-n5". */
  key: string
  level: Level
  title: Translated
  description: Translated
  /** In the order in which they are taught. */
  wordIds: readonly string[]
}

export type ContentWord = {
  id: string
  authorityKey: string
  word: string
  /** In kana. The word itself when that has no kanji. */
  reading: string
  /** The mora after which the pitch falls, 0 when it doesn't. Particles and phrases have none. */
  accent?: number
  partOfSpeech: PartOfSpeech
  /** Other ways to write it. */
  spellings: readonly string[]
  /** Other kana by which it is looked up, such as those that spell out how it sounds. */
  otherReadings: readonly string[]
  senses: readonly Translated[]
  /** The book that teaches it. A word without one can only be looked up and saved. */
  level?: Level
  /** The clips in which it is said, the easiest first. At least three for a taught word. */
  clipIds: readonly string[]
  recording: Recording
}

export type PartOfSpeech =
  | 'noun'
  | 'name'
  | 'pronoun'
  | 'number'
  | 'godan'
  | 'ichidan'
  | 'irregular'
  | 'i-adjective'
  | 'na-adjective'
  | 'adverb'
  | 'determiner'
  | 'particle'
  | 'auxiliary'
  | 'conjunction'
  | 'suffix'
  | 'phrase'

export type ContentClip = {
  id: string
  subtitleId: string
  /** The Japanese line. No two clips have the same. */
  text: string
  reading: string
  translation: Translated
  /** Each sentence is a list of chunks, each chunk a list of words. */
  sentences: readonly (readonly (readonly ClipWord[])[])[]
  /** The words that are said, each once. */
  wordIds: readonly string[]
  /** The words among them that the picture gives away. */
  drawnWordIds: readonly string[]
  /** The video. Its playback window is all of it. */
  media: MediaFile & { durationMs: number; width: number; height: number }
  poster: MediaFile & { width: number; height: number }
  /** The line alone, in the voice of the words. */
  recording: Recording
  source: { titles: Translated; season: number; episode: number }
}

/** A word as it stands in a line, or a punctuation mark. */
export type ClipWord = {
  surface: string
  startUtf16: number
  /** Stem and ending of an inflected word, else the whole. */
  parts: readonly WordPart[]
  ruby: readonly RubySegment[]
  /** Punctuation has none. */
  wordId?: string
  /** What it means here, with what its ending adds. */
  explanation?: Translated
}

export type WordPart = { text: string; reading: string; timing?: Timing }
