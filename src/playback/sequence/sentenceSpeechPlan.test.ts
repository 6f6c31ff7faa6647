/*
 * Tests the plan for speaking a sentence: its text, reading, beats, duration and the ids that
 * light up. The cases follow the three sources of a plan, which are an analysed line, a line with
 * only words to learn, and bare text. The last cases check which span is active at a given
 * progress.
 */
import { expect, it } from 'vitest'
import { analysedTranscript, word } from '@/playback/subtitles/analysedTranscript.fixture'
import { activeSpeechTokenIds, extractSentenceSpeechPlan } from './sentenceSpeechPlan'

const plain = (targetText: string) => ({ targetText, tokens: [] })

it('speaks an analysed line word by word', () => {
  const cat = { learningTokenIds: ['猫'], tokens: [{ literal: '猫', reading: 'ネコ' }] }
  const line = analysedTranscript(
    [
      [cat, word('が'), word('、')],
      [word('OK'), word('。')],
    ],
    [{ surface: '猫' }],
  )
  // The raw text 犬 is ignored because the subtitle has its own. 猫 counts 2 beats by its reading, が
  // 1, and OK 2 by its letters; 5 × 165 = 825 ms is raised to the minimum of 1100.
  expect(extractSentenceSpeechPlan(plain('犬'), line)).toEqual({
    eligible: true,
    text: '猫が、OK。',
    reading: 'ねこが、OK。',
    moraTotal: 5,
    estimatedDurationMs: 1100,
    speechSpans: [
      { ids: ['7:8:0:0', '7:8:0:0:0', '猫'], moras: 2 },
      { ids: ['7:8:0:1', '7:8:0:1:0'], moras: 1 },
      { ids: ['7:8:1:0', '7:8:1:0:0'], moras: 2 },
    ],
  })
})

it('speaks a line that was not analysed by its words to learn', () => {
  // Without the analysis the plan falls back to the tokens. 食 is read た and べる stands for itself,
  // which makes 3 beats.
  const { japaneseAnalysis: _none, ...line } = analysedTranscript(
    [[word('食べる'), word('犬')]],
    [
      { surface: '食べる', ruby: [{ base: '食', reading: 'た' }, { base: 'べる' }] },
      { surface: '犬' },
    ],
  )
  expect(extractSentenceSpeechPlan(undefined, line)).toMatchObject({
    reading: 'たべる、犬',
    moraTotal: 4,
    speechSpans: [
      { ids: ['食べる'], moras: 3 },
      { ids: ['犬'], moras: 1 },
    ],
  })
})

// 20 beats take 20 × 165 = 3300 ms. The text of 121 characters is one over the limit, so it keeps
// its duration but isn't eligible. Kanji count one beat each once spaces and punctuation are gone.
it.each([
  { text: 'がっこう！', moraTotal: 4, estimatedDurationMs: 1100, eligible: true },
  { text: '東 京。', moraTotal: 2, estimatedDurationMs: 1100, eligible: true },
  { text: 'あ'.repeat(20), moraTotal: 20, estimatedDurationMs: 3300, eligible: true },
  { text: 'あ'.repeat(121), moraTotal: 121, estimatedDurationMs: 19_965, eligible: false },
  { text: '！', moraTotal: 0, estimatedDurationMs: 1100, eligible: false },
  { text: ' ', moraTotal: 0, estimatedDurationMs: 0, eligible: false },
])('takes $estimatedDurationMs ms for the bare $text', ({ text, ...plan }) => {
  const expected = { ...plan, text: text.trim(), speechSpans: [] }
  expect(extractSentenceSpeechPlan(plain(text), undefined)).toEqual(expected)
})

it('gives no reading that is too long for the synthesiser', () => {
  // Five kana 25 times make 125 characters, over the limit of 120. Only the reading is dropped, as
  // the text itself is a single character.
  const line = analysedTranscript([[word('志', { reading: 'ココロザシ'.repeat(25) })]])
  const { eligible, reading } = extractSentenceSpeechPlan(undefined, line)
  expect([eligible, reading]).toEqual([true, undefined])
})

// Of 8 beats, 0.25 is exactly 2 and still belongs to the first span; 0.3 is 2.4 and falls into the
// second.
it.each([
  [0, []],
  [0.04, ['a']],
  [0.25, ['a']],
  [0.3, ['b']],
  [0.98, ['b']],
  [1, []],
  [NaN, []],
])('lights up at %s: %o', (progress, ids) => {
  const spans = [
    { ids: ['a'], moras: 2 },
    { ids: ['b'], moras: 6 },
  ]
  expect(activeSpeechTokenIds(spans, progress)).toEqual(ids)
})
