import type { ClipTranscript, TranscriptToken } from '@/learning/content/ClipTranscript'
import {
  japaneseAnalysisOf,
  type AnalysisChunk,
  type AnalysisExplanation,
  type AnalysisToken,
  type AnalysisWord,
} from '@/learning/content/japaneseAnalysis'
import { japaneseReadingHiragana, japaneseReadingRomaji } from './japaneseReading'
import { japanesePartOfSpeech } from './partOfSpeech'
import { perTranscript } from './perTranscript'
import type { SubtitleSelection } from './subtitleSelection'
import { boundWords } from './subtitleUnits'

/** Words that are read in one breath. */
export type SubtitleChunk = {
  key: string
  /** How many chunks lie between this one and the predicate of the sentence, as decimal text. */
  linkLevel: string
  words: readonly SubtitleWord[]
}

export type SubtitleWord = {
  key: string
  pos?: string
  tokens: readonly SubtitleToken[]
}

export type SubtitleToken = SubtitlePart & {
  /** What a tap on the token selects: its whole word. */
  selection: SubtitleSelection
}

export type SubtitlePart = {
  key: string
  literal: string
  /** In hiragana, for what is written with a kanji. */
  reading?: string
  romanization?: string
  lemma?: string | null
  pos?: string
  pos2?: string | null
  inflectionType?: string | null
  inflectionForm?: string | null
  timing?: { startMs: number; endMs: number }
  explanation?: AnalysisExplanation
  learningWords: readonly TranscriptToken[]
}

type Line = {
  transcript: ClipTranscript
  learnable: ReadonlyMap<string, TranscriptToken>
}

const KANJI = /[\u4e00-\u9fff]/

/**
 * The line as it was taken apart by the server, or null when it wasn't. The header of a clip, its
 * subtitle and its speech all ask for it at the moment when the clip appears.
 */
export const japaneseSubtitleChunks = perTranscript(chunksOf)

function chunksOf(transcript: ClipTranscript): readonly SubtitleChunk[] | null {
  const analysis = japaneseAnalysisOf(transcript.japaneseAnalysis, transcript.targetText)
  if (!analysis) return null
  const learnable = new Map(boundWords(transcript).map((word) => [word.tokenId, word]))
  const line: Line = { transcript, learnable }

  let offset = 0
  return analysis.paragraphs.flatMap(({ paragraphID, sentenceID, chunks }) => {
    const levels = linkLevels(chunks)
    return chunks.map((chunk) => {
      const key = `${paragraphID}:${sentenceID}:${chunk.id}`
      const words = chunk.words.map((word) => {
        const start = offset
        offset += word.literal.length
        return subtitleWord(line, word, { key: `${key}:${word.id}`, start })
      })
      return { key, linkLevel: String(levels.get(chunk.id)), words }
    })
  })
}

/** A chunk mostly depends on a later one, so the levels are found from the end. */
function linkLevels(chunks: readonly AnalysisChunk[]): ReadonlyMap<string, number> {
  const levels = new Map<string, number>()
  for (const { id, link } of [...chunks].reverse()) {
    const linked = link === '-1' ? undefined : levels.get(link ?? '0')
    levels.set(id, linked === undefined ? 0 : linked + 1)
  }
  return levels
}

function subtitleWord(
  line: Line,
  word: AnalysisWord,
  { key, start }: { key: string; start: number },
): SubtitleWord {
  const { targetText, supportLanguage } = line.transcript
  const end = start + word.literal.length
  const learningWords = learningWordsOf(line, word, start, end)

  let offset = start
  const parts = word.tokens.map((token): SubtitlePart => {
    const tokenStart = offset
    offset += token.literal.length
    return {
      ...subtitlePart(token, supportLanguage),
      key: `${key}:${token.id}`,
      learningWords: learningWords.filter((each) => overlaps(each, tokenStart, offset)),
    }
  })

  const pos = japanesePartOfSpeech(word.pos)
  const selection = {
    key,
    literal: word.literal,
    sentence: targetText,
    startUtf16: start,
    endUtf16: end,
    units: parts,
    explanation: explanationIn(supportLanguage, word),
    reading: word.reading ? japaneseReadingHiragana(word.reading) : undefined,
    romanization: word.reading?.trim()
      ? japaneseReadingRomaji(word.literal, word.reading, pos)
      : undefined,
    pos,
    baseForm: word.lemma && word.lemma !== '*' ? word.lemma : undefined,
    learningWords,
  }
  const tokens = parts.map((part) => ({
    ...part,
    selection: { ...selection, focusKey: part.key, focusLiteral: part.literal },
  }))
  return { key, pos, tokens }
}

function subtitlePart(token: AnalysisToken, supportLanguage: string | undefined) {
  const { literal, lemma, pos2, inflectionType, inflectionForm, timing } = token
  const pos = japanesePartOfSpeech(token.pos)
  return {
    literal,
    reading:
      token.reading && KANJI.test(literal) ? japaneseReadingHiragana(token.reading) : undefined,
    romanization: japaneseReadingRomaji(literal, token.reading, pos),
    lemma,
    pos,
    pos2,
    inflectionType,
    inflectionForm,
    timing,
    explanation: explanationIn(supportLanguage, token),
  }
}

/** All words to learn that the analysis found here, or none when one of them is elsewhere. */
function learningWordsOf(
  { learnable }: Line,
  { learningTokenIds = [] }: AnalysisWord,
  start: number,
  end: number,
): TranscriptToken[] {
  const words = learningTokenIds.flatMap((id) => learnable.get(id) ?? [])
  const fit =
    words.length === learningTokenIds.length &&
    words.every((word) => word.identityId && overlaps(word, start, end))
  return fit ? words : []
}

function overlaps({ startUtf16, endUtf16 }: TranscriptToken, start: number, end: number): boolean {
  return startUtf16 < end && endUtf16 > start
}

function explanationIn(
  language: string | undefined,
  { explanations }: AnalysisWord | AnalysisToken,
): AnalysisExplanation | undefined {
  return explanations?.find(({ supportLanguage }) => supportLanguage === language)
}
