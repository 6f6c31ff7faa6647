import type { SubtitleChunk, SubtitleToken, SubtitleWord } from './japaneseSubtitleChunks'
import { groupKinsokuItems, isKinsokuNoLineEnd, isKinsokuNoLineStart } from './kinsoku'
import { isSubtitleSymbolPos } from './partOfSpeech'

/** A word in its place: chunks are set apart by gaps. */
export type SubtitleWordItem = {
  chunkKey: string
  word: SubtitleWord
  gapBefore: boolean
  gapAfter: boolean
}

/** What is marked in a line. */
export type SubtitleMarks = {
  targetKeys: ReadonlySet<string>
  selectedKey?: string
  playingIds: ReadonlySet<string>
  playingTone: PlayingTone
}

/** Who speaks: the clip, or the standard pronunciation. */
export type PlayingTone = 'clip' | 'tts'

export type SubtitleWordMarks = {
  isTarget: boolean
  isSelected: boolean
  hasSpeechFocus: boolean
  tokens: readonly SubtitleTokenMarks[]
}

export type SubtitleTokenMarks = {
  isTarget: boolean
  isPlaying: boolean
  /** Drawn lighter, as long as nothing else marks it. */
  isFunctionWord: boolean
}

const FUNCTION_WORDS = new Set(['助詞', '助動詞', 'particle', 'auxiliary'])

/** The words of a line in groups that stay together when it breaks. */
export function subtitleWordGroups(chunks: readonly SubtitleChunk[]): SubtitleWordItem[][] {
  const items = chunks.flatMap((chunk, chunkIndex) =>
    chunk.words.map((word, index) => ({
      chunkKey: chunk.key,
      word,
      gapBefore: index === 0 && chunkIndex > 0,
      gapAfter: index === chunk.words.length - 1 && chunkIndex < chunks.length - 1,
    })),
  )
  return groupKinsokuItems(items, wordText).map((group) =>
    group.map((item, index) => ({
      ...item,
      gapBefore: item.gapBefore && !areBound(group[index - 1], item),
      gapAfter: item.gapAfter && !areBound(item, group[index + 1]),
    })),
  )
}

/** Whether a line leaves room for readings above its words. */
export function showsReadings(chunks: readonly SubtitleChunk[]): boolean {
  const words = chunks.flatMap((chunk) => chunk.words)
  return words.some(({ tokens }) => tokens.some(({ reading }) => reading?.trim()))
}

/** The token that shows a learner where to tap: the first one with a card. */
export function subtitleHintKey(chunks: readonly SubtitleChunk[]): string | undefined {
  const words = chunks.flatMap((chunk) => chunk.words)
  return words.flatMap((word) => word.tokens.filter((token) => isTappable(word, token)))[0]?.key
}

export function isTappable(word: SubtitleWord, token: SubtitleToken): boolean {
  return !isSubtitleSymbolPos(word.pos) && !isSubtitleSymbolPos(token.pos)
}

export function subtitleWordMarks(
  word: SubtitleWord,
  { targetKeys, selectedKey, playingIds, playingTone }: SubtitleMarks,
): SubtitleWordMarks {
  const isSpoken = [word, ...word.tokens].some(({ key }) => playingIds.has(key))
  const hasSpeechFocus = playingTone === 'tts' && isSpoken
  const tokens = word.tokens.map((token) => {
    const plays = token.timing
      ? playingIds.has(token.key)
      : token.learningWords.some(({ tokenId }) => playingIds.has(tokenId))
    return {
      isTarget: targetKeys.has(token.key),
      isPlaying: playingTone === 'tts' ? hasSpeechFocus : plays,
      isFunctionWord: FUNCTION_WORDS.has(token.pos ?? word.pos ?? ''),
    }
  })
  return {
    isTarget: tokens.some(({ isTarget }) => isTarget),
    isSelected: word.key === selectedKey,
    hasSpeechFocus,
    tokens,
  }
}

function areBound(before: SubtitleWordItem | undefined, after: SubtitleWordItem | undefined) {
  if (!before || !after) return false
  return isKinsokuNoLineEnd(wordText(before)) || isKinsokuNoLineStart(wordText(after))
}

function wordText({ word }: { word: SubtitleWord }): string {
  return word.tokens.map(({ literal }) => literal).join('')
}
