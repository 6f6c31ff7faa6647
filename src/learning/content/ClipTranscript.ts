import type { JapaneseAnalysis } from './japaneseAnalysis'

/** What is said in a clip, with the words in it that can be learned. */
export type ClipTranscript = {
  targetText: string
  supportLanguage?: string
  /** Only one that spells exactly `targetText`. */
  japaneseAnalysis?: JapaneseAnalysis
  supportTranslation?: string
  transliteration?: string
  tokens: readonly TranscriptToken[]
}

/** A word of the line that can be learned. */
export type TranscriptToken = {
  tokenId: string
  surface: string
  startUtf16: number
  endUtf16: number
  /** Whether the clip is shown for this word. */
  isTarget: boolean
  identityId?: string
  authorityKey?: string
  ruby?: readonly RubySegment[]
  timing?: { startMs: number; endMs: number }
}

export type RubySegment = { base: string; reading?: string }
