import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import type { AnalysisWord, JapaneseAnalysis } from '@/learning/content/japaneseAnalysis'
import type { MemoryTier } from './memoryTier'

/** How much help a question gives: the subtitle without readings, or no subtitle. */
export type RecallCueLevel = 'l1_no_ruby' | 'l2_no_subtitle'

export type RecallCueVisibility = {
  showSubtitle: boolean
  showRuby: boolean
  allowSubtitlePeek: boolean
}

export const cueLevelForTier = (tier: MemoryTier): RecallCueLevel =>
  tier >= 2 ? 'l2_no_subtitle' : 'l1_no_ruby'

/** `exposed`: the answer side is open. `peeking`: the learner asked to see the subtitle. */
export function resolveRecallCueVisibility(
  level: RecallCueLevel,
  { exposed, peeking }: { exposed: boolean; peeking: boolean },
): RecallCueVisibility {
  return {
    showSubtitle: exposed || peeking || level === 'l1_no_ruby',
    showRuby: exposed,
    allowSubtitlePeek: level === 'l2_no_subtitle' && !exposed,
  }
}

export function projectRecallTranscript(
  transcript: ClipTranscript,
  { showRuby }: { showRuby: boolean },
): ClipTranscript {
  if (showRuby) return transcript
  const { tokens, japaneseAnalysis } = transcript
  return {
    ...transcript,
    tokens: tokens.map(({ ruby: _ruby, ...token }) => token),
    ...(japaneseAnalysis && { japaneseAnalysis: withoutReadings(japaneseAnalysis) }),
  }
}

const withoutReadings = (analysis: JapaneseAnalysis): JapaneseAnalysis => ({
  ...analysis,
  paragraphs: analysis.paragraphs.map((paragraph) => ({
    ...paragraph,
    chunks: paragraph.chunks.map((chunk) => ({ ...chunk, words: chunk.words.map(unread) })),
  })),
})

const unread = ({ reading: _reading, tokens, ...word }: AnalysisWord): AnalysisWord => ({
  ...word,
  tokens: tokens.map(({ reading: _tokenReading, ...token }) => token),
})
