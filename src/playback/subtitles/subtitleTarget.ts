/*
 * Finds a learning target in an analysed line, to tell its meaning and spelling there and to lay
 * out its underlines. The two lookups cut the transcript into chunks and share findTargetWord,
 * which matches by identity. The underlines go by the isTarget flag instead, and take chunks that
 * the caller has already cut.
 */
import type { ClipTranscript, TranscriptToken } from '@/learning/content/ClipTranscript'
import {
  japaneseSubtitleChunks,
  type SubtitleChunk,
  type SubtitleToken,
  type SubtitleWord,
} from './japaneseSubtitleChunks'

/** Neighbouring target tokens within one word, to be underlined together. */
export type SubtitleTargetSegment = {
  key: string
  /** Segments of neighbouring words share one run. */
  run: number
  chunkKey: string
  wordKey: string
  /**
   * False when the target is only a part of the word, or when the word holds more than one
   * segment.
   */
  coversWord: boolean
  tokenKeys: readonly string[]
}

export type TargetWord = {
  word: SubtitleWord
  /** Those tokens of the word that belong to the target. */
  tokens: readonly [SubtitleToken, ...SubtitleToken[]]
  /**
   * The transcript's own token behind the first of these parts.
   */
  learningWord: TranscriptToken
}

/** The first word of the line in which an identity appears. */
export function findTargetWord(
  chunks: readonly SubtitleChunk[] | null,
  identityId: string,
): TargetWord | undefined {
  const isTarget = (word: TranscriptToken) => word.identityId === identityId
  for (const word of chunks?.flatMap(({ words }) => words) ?? []) {
    // One identity may belong to several parts of a word. Taking the first apart from the others
    // lets the type promise that the list isn't empty.
    const [first, ...others] = word.tokens.filter((token) => token.learningWords.some(isTarget))
    const learningWord = first?.learningWords.find(isTarget)
    if (first && learningWord) return { word, tokens: [first, ...others], learningWord }
  }
  return undefined
}

/** What the target means in this very sentence. */
export function targetContextMeaning(
  transcript: ClipTranscript,
  identityId: string,
): string | undefined {
  const target = findTargetWord(japaneseSubtitleChunks(transcript), identityId)
  if (!target) return undefined
  // The word's explanation wins over those of its parts. Among the parts, the first that has one
  // is taken.
  const ofToken = target.tokens.find(({ explanation }) => explanation)
  return (target.tokens[0].selection.explanation ?? ofToken?.explanation)?.text
}

/** The target as it is written in this very sentence. */
export function targetContextSurface(
  transcript: ClipTranscript,
  identityId: string,
): string | undefined {
  const target = findTargetWord(japaneseSubtitleChunks(transcript), identityId)
  // The selection of a part carries the literal of its whole word, so 食べ in 食べた gives 食べた. A blank
  // literal gives undefined and doesn't fall through to the tokens below.
  if (target) return target.tokens[0].selection.literal.trim() || undefined
  const words = transcript.tokens.filter((word) => word.identityId === identityId)
  // An identity may occur more than once in the line: the occurrence marked as target is
  // preferred, then the first.
  return (words.find(({ isTarget }) => isTarget) ?? words[0])?.surface.trim() || undefined
}

/**
 * Numbers the runs in reading order. The run and whether the last token was a target are carried
 * across words and chunks, so the tokens must be visited in order, and each just once.
 */
export function subtitleTargetSegments(chunks: readonly SubtitleChunk[]): SubtitleTargetSegment[] {
  let run = 0
  let inTarget = false
  const segmentsOf = (chunk: SubtitleChunk, word: SubtitleWord): SubtitleTargetSegment[] => {
    // One word can hold several runs: with target, other, target as its parts it yields two
    // segments, neither of which covers it.
    const tokenKeysByRun = new Map<number, string[]>()
    for (const { key, learningWords } of word.tokens) {
      const isTarget = learningWords.some((each) => each.isTarget)
      if (isTarget && !inTarget) run += 1
      inTarget = isTarget
      if (isTarget) tokenKeysByRun.set(run, [...(tokenKeysByRun.get(run) ?? []), key])
    }
    return [...tokenKeysByRun].map(([run, tokenKeys]) => ({
      key: `${run}:${tokenKeys[0]}`,
      run,
      chunkKey: chunk.key,
      wordKey: word.key,
      coversWord: tokenKeys.length === word.tokens.length,
      tokenKeys,
    }))
  }
  return chunks.flatMap((chunk) => chunk.words.flatMap((word) => segmentsOf(chunk, word)))
}
