import type { TranscriptToken } from '@/learning/content/ClipTranscript'
import type { AnalysisExplanation } from '@/learning/content/japaneseAnalysis'
import type { SubtitlePart } from './japaneseSubtitleChunks'
import { isSubtitleSymbolPos } from './partOfSpeech'

/** What a tap on a subtitle selects, and all that its card shows before the dictionary answers. */
export type SubtitleSelection = {
  key: string
  literal: string
  sentence: string
  startUtf16: number
  endUtf16: number
  /** The parts of an analysed word. */
  units: readonly SubtitlePart[]
  explanation?: AnalysisExplanation
  reading?: string
  romanization?: string
  pos?: string
  baseForm?: string
  learningWords: readonly TranscriptToken[]
  /** The part that was tapped. */
  focusKey: string
  focusLiteral: string
}

/** The selection of a word in a line that wasn't analysed. */
export function wordSelection(word: TranscriptToken, sentence: string): SubtitleSelection {
  const { tokenId, surface, startUtf16, endUtf16, ruby } = word
  return {
    key: tokenId,
    literal: surface,
    sentence,
    startUtf16,
    endUtf16,
    units: [],
    reading: ruby?.map(({ base, reading }) => reading || base).join('') || undefined,
    learningWords: [word],
    focusKey: tokenId,
    focusLiteral: surface,
  }
}

/** Punctuation has no card. */
export function subtitleSelectionOpensCard(selection: SubtitleSelection): boolean {
  const { pos, units, focusKey, focusLiteral, literal } = selection
  const focused = units.find(({ key }) => key === focusKey)
  if (isSubtitleSymbolPos(pos) || isSubtitleSymbolPos(focused?.pos)) return false
  return units.length > 0 || !/^[\s\p{P}\p{S}]+$/u.test(focusLiteral || literal)
}
