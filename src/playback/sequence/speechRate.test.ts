/*
 * Tests the counting of beats in kana and the speech rate estimated from timed words. The rate
 * cases share a clip range of 0 to 2000 ms, and each states in words why its rate, or null, is
 * right.
 */
import { expect, it } from 'vitest'
import { analysedTranscript, word } from '@/playback/subtitles/analysedTranscript.fixture'
import { estimateSpeechRate, moraCount } from './speechRate'

// Half-width kana are normalised first, so ｶﾞ becomes one ガ. ファ is one beat but ねぇ two, and
// anything outside kana gives null rather than a guess.
it.each([
  ['', 0],
  ['きょう、', 2],
  ['がっこう', 4],
  ['ファン', 2],
  ['コーヒー', 4],
  ['ｶﾞﾀｶﾅ', 4],
  ['デュエット', 4],
  ['ティー', 2],
  ['ねぇ', 2],
  ['ちゃ ちゅ', 2],
  ['東京', null],
  ['OK', null],
])('%s takes %s beats', (text, moras) => {
  expect(moraCount(text)).toBe(moras)
})

const said = (literal: string, startMs: number, endMs: number, reading?: string) =>
  word(literal, { reading, timing: { startMs, endMs } })

// A pause of exactly 250 ms counts as speech: 4 beats in 1000 ms. At 251 ms the pause is left out,
// and two spans of 500 ms again make 1000. A word outside the range is skipped, but one that
// crosses its edge makes the rate null.
it.each([
  { words: [said('ねこ', 0, 500)], rate: 4, why: 'two beats take half a second' },
  { words: [said('猫', 0, 500, 'ネコ')], rate: 4, why: 'a kanji counts as it is read' },
  {
    words: [said('ねこ', 0, 500), said('いぬ', 750, 1000)],
    rate: 4,
    why: 'a short pause is speech',
  },
  {
    words: [said('ねこ', 0, 500), said('いぬ', 751, 1251)],
    rate: 4,
    why: 'a long pause is not',
  },
  { words: [said('ねこ', 0, 500), said('いぬ', 250, 500)], rate: 8, why: 'both are said at once' },
  { words: [said('ねこ', 0, 500), word('。')], rate: 4, why: 'punctuation is silent' },
  {
    words: [said('ねこ', 0, 500), said('いぬ', 2000, 2400)],
    rate: 4,
    why: 'the second word comes after the end',
  },
  { words: [said('ねこ', 0, 500), word('いぬ')], rate: null, why: 'one word has no time' },
  { words: [said('ねこ', 1800, 2100)], rate: null, why: 'a word is cut' },
  { words: [said('猫', 0, 500)], rate: null, why: 'nobody knows how it is read' },
  { words: [said('ねこ', 500, 500)], rate: null, why: 'it takes no time' },
  { words: [word('。')], rate: null, why: 'nothing is said' },
])('speaks $rate beats a second when $why', ({ words, rate }) => {
  expect(estimateSpeechRate(analysedTranscript([words]), 0, 2000)).toBe(rate)
})

// The line itself would give a rate, so only the missing, invalid or empty range can cause the
// null.
it.each([
  [0, undefined],
  [NaN, 2000],
  [2000, 2000],
])('has no rate from %s to %s', (startMs, endMs) => {
  const line = analysedTranscript([[said('ねこ', 0, 500)]])
  expect(estimateSpeechRate(line, startMs, endMs)).toBeNull()
})
