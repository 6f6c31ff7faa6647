import { expect, it } from 'vitest'
import { japaneseAnalysisOf } from './japaneseAnalysis'

const TEXT = '猫が好き。'
const gloss = { text: 'cat', source: 'dictionary', supportLanguage: 'en' }

const token = (literal: string, more: object = {}) => ({ id: '0', literal, ...more })
const word = (literal: string, more: object = {}) => ({
  id: '0',
  literal,
  tokens: [token(literal)],
  ...more,
})
const chunk = (literal: string, more: object = {}) => ({ id: '0', words: [word(literal)], ...more })
const paragraph = (chunks: object[], more: object = {}) => ({
  paragraphID: 1,
  sentenceID: 1,
  chunks,
  ...more,
})
const whole = (more: object) => ({ paragraphs: [paragraph([chunk(TEXT, more)])] })
const withWord = (more: object) => whole({ words: [word(TEXT, more)] })
const withToken = (more: object) => withWord({ tokens: [token(TEXT, more)] })
const twoParagraphs = (sentenceID: number) => ({
  paragraphs: [paragraph([chunk('猫が')]), paragraph([chunk('好き。')], { sentenceID })],
})

it.each([
  ['optional fields left out', whole({})],
  ['optional fields that are null', withToken({ pos: null, lemma: null, reading: null })],
  ['sentences of one paragraph, whose chunks share an id', twoParagraphs(2)],
  [
    'the greatest and the least id',
    whole({ id: '9223372036854775807', link: '-9223372036854775808' }),
  ],
  ['a chunk text that is empty', whole({ text: '' })],
  ['a token that is over at once', withToken({ timing: { startMs: 5, endMs: 5 } })],
  [
    'explanations in two languages',
    withWord({ explanations: [gloss, { ...gloss, supportLanguage: 'zh-CN' }] }),
  ],
])('accepts %s', (_what, analysis) => {
  expect(japaneseAnalysisOf(analysis, TEXT)).toBe(analysis)
})

it.each([
  ['nothing', undefined],
  ['a list', [whole({})]],
  ['no paragraphs', { paragraphs: [] }],
  ['a text without its full stop', { paragraphs: [paragraph([chunk('猫が好き')])] }],
  ['one sentence twice', twoParagraphs(1)],
  [
    'a sentence number beyond 32 bits',
    { paragraphs: [paragraph([chunk(TEXT)], { sentenceID: 2 ** 31 })] },
  ],
  [
    'one chunk id twice in a paragraph',
    { paragraphs: [paragraph([chunk('猫が'), chunk('好き。')])] },
  ],
  ['an id beyond 64 bits', whole({ id: '9223372036854775808' })],
  ['an id with leading zeros', whole({ id: '007' })],
  ['minus zero as id', whole({ linkLevel: '-0' })],
  ['a number as id', withToken({ id: 5 })],
  ['a chunk text other than its words', whole({ text: '猫' })],
  ['a word other than its tokens', withWord({ literal: '' })],
  ['an empty token', withWord({ tokens: [token(TEXT), token('', { id: '1' })] })],
  ['a learning token named twice', withWord({ learningTokenIds: ['a', 'a'] })],
  ['null in place of explanations', withWord({ explanations: null })],
  ['two explanations in one language', withToken({ explanations: [gloss, gloss] })],
  ['an explanation with a blank source', withToken({ explanations: [{ ...gloss, source: ' ' }] })],
  [
    'an explanation with a null reading',
    withToken({ explanations: [{ ...gloss, reading: null }] }),
  ],
  ['a token that starts before the clip', withToken({ timing: { startMs: -1, endMs: 5 } })],
  ['a token that ends before it starts', withToken({ timing: { startMs: 6, endMs: 5 } })],
  ['null in place of a timing', withToken({ timing: null })],
])('refuses %s', (_what, analysis) => {
  expect(japaneseAnalysisOf(analysis, TEXT)).toBeUndefined()
})
