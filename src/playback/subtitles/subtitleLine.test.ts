/*
 * Checks what is derived from the chunks of a line before it is drawn: groups and gaps, room for
 * readings, the token to hint at, and the marks of a word. The lines are built by the fixture and
 * run through the real `japaneseSubtitleChunks`, so a change in its keys or readings shows up here
 * too.
 */
import { expect, it } from 'vitest'
import { analysedTranscript, word, type WordFixture } from './analysedTranscript.fixture'
import { japaneseSubtitleChunks } from './japaneseSubtitleChunks'
import {
  showsReadings,
  subtitleHintKey,
  subtitleWordGroups,
  subtitleWordMarks,
} from './subtitleLine'

const chunksOf = (chunks: WordFixture[][]) => japaneseSubtitleChunks(analysedTranscript(chunks))!

it.each([
  { chunks: '猫が 好き', line: '猫|が_|_好き', why: 'a gap parts two chunks' },
  { chunks: '猫「 犬」', line: '猫|「犬」', why: 'no gap follows an opening bracket' },
  { chunks: '猫 。犬', line: '猫。|犬', why: 'no gap comes before a full stop' },
])('lays out $chunks as $line: $why', ({ chunks, line }) => {
  // A space parts chunks and each character is a word, except 好き, which is matched first and stays
  // whole.
  const words = chunks.split(' ').map((chunk) => chunk.match(/好き|./gu)!.map((each) => word(each)))
  const groups = subtitleWordGroups(chunksOf(words)).map((group) =>
    group
      .map(({ word: { tokens }, gapBefore, gapAfter }) =>
        [gapBefore && '_', tokens[0]!.literal, gapAfter && '_'].filter(Boolean).join(''),
      )
      .join(''),
  )
  // A bar parts groups and an underscore is a gap. A gap between groups shows on both sides, as in
  // が_|_好き, since the word before and the word after are each flagged.
  expect(groups.join('|')).toBe(line)
})

it('leaves room for readings when one word has one', () => {
  // ねこ has a reading in the analysis, but readings are kept only for literals with a kanji, so no
  // room is needed.
  expect(showsReadings(chunksOf([[word('ねこ', { reading: 'ネコ' })]]))).toBe(false)
  expect(showsReadings(chunksOf([[word('が'), word('猫', { reading: 'ネコ' })]]))).toBe(true)
})

it('hints at the first token that has a card', () => {
  // The key runs paragraph, sentence, chunk, word, token: 7:8:0:1:0 is the second word, because
  // the bracket before it can't be tapped.
  expect(subtitleHintKey(chunksOf([[word('「', { pos: 'Symbol' }), word('猫')]]))).toBe('7:8:0:1:0')
  expect(subtitleHintKey(chunksOf([[word('。', { pos: '記号' })]]))).toBeUndefined()
})

it.each([
  { playing: ['7:8:0:0'], tone: 'tts', plays: [true, true], why: 'the whole word is spoken' },
  { playing: ['7:8:0:0:1'], tone: 'tts', plays: [true, true], why: 'a part of it is spoken' },
  {
    playing: ['7:8:0:0:0'],
    tone: 'clip',
    plays: [true, false],
    why: 'the clip is at its first part',
  },
  {
    playing: ['食べた'],
    tone: 'clip',
    plays: [false, true],
    why: 'only the second part has no time',
  },
] as const)('plays $plays when $why', ({ playing, tone, plays }) => {
  // The second token has no timing on purpose: in the clip it then plays by the id of its learning
  // word, while the first goes by its own key alone.
  const eaten = {
    learningTokenIds: ['食べた'],
    tokens: [
      { literal: '食べ', timing: { startMs: 0, endMs: 1 } },
      { literal: 'た', pos: 'Jo:Doushi' },
    ],
  }
  const line = analysedTranscript([[eaten]], [{ surface: '食べた' }])
  const marks = subtitleWordMarks(japaneseSubtitleChunks(line)![0]!.words[0]!, {
    targetKeys: new Set(['7:8:0:0:0']),
    playingIds: new Set(playing),
    playingTone: tone,
  })
  // Only the first token is a target key, yet that makes the whole word a target.
  expect(marks).toMatchObject({ isTarget: true, isSelected: false, hasSpeechFocus: tone === 'tts' })
  expect(marks.tokens.map(({ isPlaying }) => isPlaying)).toEqual(plays)
  expect(marks.tokens.map(({ isFunctionWord }) => isFunctionWord)).toEqual([false, true])
})
