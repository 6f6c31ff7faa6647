/*
 * Checks how target words are grouped into underlined runs, and which meaning and spelling a
 * target gets from its sentence. The lines are built by the fixture from analysed words plus the
 * learnable tokens, then cut into chunks by the same function that the code under test uses.
 */
import { expect, it } from 'vitest'
import { analysedTranscript, word } from './analysedTranscript.fixture'
import { japaneseSubtitleChunks } from './japaneseSubtitleChunks'
import {
  subtitleTargetSegments,
  targetContextMeaning,
  targetContextSurface,
} from './subtitleTarget'

const gloss = (text: string) => [{ text, source: 'ai', supportLanguage: 'en' }]
/**
 * Makes one analysed word whose parts are each a learning token of their own, so that a target can
 * cover just some of them.
 */
const learning = (...literals: string[]) => ({
  learningTokenIds: literals,
  tokens: literals.map((literal) => ({ literal })),
})

it('underlines a run of targets across words', () => {
  const line = analysedTranscript(
    [[learning('日', '本')], [learning('語'), word('と')], [learning('英', '語学')]],
    [
      { surface: '日' },
      { surface: '本', isTarget: true },
      { surface: '語', isTarget: true },
      { surface: '英', isTarget: true },
      { surface: '語学', isTarget: true },
    ],
  )
  // 日 is no target, so run 1 starts at 本 and covers only part of its word. It goes on into 語
  // although that stands in another chunk. と ends it, and 英 with 語学 becomes run 2.
  expect(subtitleTargetSegments(japaneseSubtitleChunks(line)!)).toMatchObject([
    { key: '1:7:8:0:0:1', run: 1, coversWord: false, tokenKeys: ['7:8:0:0:1'] },
    { run: 1, coversWord: true, chunkKey: '7:8:1', wordKey: '7:8:1:0' },
    { run: 2, coversWord: true, tokenKeys: ['7:8:2:0:0', '7:8:2:0:1'] },
  ])
})

it.each([
  { ofWord: 'the cat', ofToken: 'cat', meaning: 'the cat' },
  { ofWord: undefined, ofToken: 'cat', meaning: 'cat' },
  { ofWord: undefined, ofToken: undefined, meaning: undefined },
])('takes the meaning from the word, then its part: $meaning', ({ ofWord, ofToken, meaning }) => {
  const cat = {
    learningTokenIds: ['猫'],
    explanations: ofWord ? gloss(ofWord) : undefined,
    tokens: [{ literal: '猫', explanations: ofToken ? gloss(ofToken) : undefined }],
  }
  // The same identity comes again with a meaning of its own. In the last case the first word has
  // none, and the answer is still undefined: the search doesn't move on to later words.
  const later = { ...cat, explanations: gloss('another cat') }
  const line = analysedTranscript([[cat], [later]], [{ surface: '猫' }])
  expect(targetContextMeaning(line, 'idn_猫')).toBe(meaning)
  expect(targetContextMeaning(line, 'idn_犬')).toBeUndefined()
})

it('writes a target as its sentence does', () => {
  const eaten = { learningTokenIds: ['食べ'], tokens: [{ literal: '食べ' }, { literal: 'た' }] }
  const line = analysedTranscript([[eaten]], [{ surface: '食べ' }])
  // Only 食べ is learned, but the spelling is that of the whole analysed word. Without an analysis
  // the learning token's own surface is all there is.
  expect(targetContextSurface(line, 'idn_食べ')).toBe('食べた')
  const plain = { ...line, japaneseAnalysis: undefined }
  expect(targetContextSurface(plain, 'idn_食べ')).toBe('食べ')
  expect(targetContextSurface(plain, 'idn_犬')).toBeUndefined()
})
