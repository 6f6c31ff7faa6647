import { expect, it } from 'vitest'
import { analysedTranscript, word } from './analysedTranscript.fixture'
import { japaneseSubtitleChunks } from './japaneseSubtitleChunks'
import { japaneseReadingHiragana, japaneseReadingRomaji } from './japaneseReading'

const gloss = (text: string, supportLanguage = 'en') => ({ text, source: 'ai', supportLanguage })

const ate = {
  pos: 'Doushi',
  lemma: '食べる',
  reading: 'タベマシタ',
  explanations: [gloss('吃了', 'zh-CN'), gloss('ate')],
  learningTokenIds: ['食べ'],
  tokens: [
    { literal: '食べ', reading: 'タベ', pos: 'Doushi', explanations: [gloss('to eat')] },
    { literal: 'ました', reading: 'マシタ', pos: 'Jo:Doushi', pos2: '*' },
  ],
}

it('says of each word how it is read, what it means and what can be learned in it', () => {
  const line = analysedTranscript(
    [
      [word('猫', { pos: '名詞' }), word('は', { pos: 'Joshi' })],
      [ate, word('。', { pos: 'Symbol' })],
    ],
    [{ surface: '食べ' }],
  )
  const chunks = japaneseSubtitleChunks(line)
  expect(chunks?.map(({ key, words }) => [key, words.map(({ pos }) => pos)])).toEqual([
    ['7:8:0', ['名詞', '助詞']],
    ['7:8:1', ['動詞', '記号']],
  ])

  const [eat, did] = chunks![1]!.words[0]!.tokens
  expect(eat).toMatchObject({ key: '7:8:1:0:0', reading: 'たべ', romanization: 'tabe' })
  expect(eat?.explanation?.text).toBe('to eat')
  expect(eat?.learningWords).toEqual(line.tokens)
  expect(did).toMatchObject({ romanization: 'mashita', pos: '助動詞', learningWords: [] })
  expect(did?.reading).toBeUndefined()
  expect(did?.selection).toMatchObject({
    key: '7:8:1:0',
    literal: '食べました',
    sentence: '猫は食べました。',
    startUtf16: 2,
    endUtf16: 7,
    explanation: gloss('ate'),
    reading: 'たべました',
    romanization: 'tabemashita',
    baseForm: '食べる',
    learningWords: line.tokens,
    focusKey: '7:8:1:0:1',
    focusLiteral: 'ました',
  })
  expect(did?.selection.units.map(({ literal }) => literal)).toEqual(['食べ', 'ました'])

  const particle = chunks![0]!.words[1]!.tokens[0]!
  expect([particle.romanization, particle.selection.romanization]).toEqual(['wa', undefined])
})

it.each([
  { learningTokenIds: ['食べ', '猫'], why: 'one of them is in another word' },
  { learningTokenIds: ['食べ', '犬'], why: 'one of them is nowhere' },
])('lets nothing be learned in a word when $why', ({ learningTokenIds }) => {
  const line = analysedTranscript(
    [[word('猫'), { ...ate, learningTokenIds }]],
    [{ surface: '猫' }, { surface: '食べ' }],
  )
  expect(japaneseSubtitleChunks(line)![0]!.words[1]!.tokens[0]!.learningWords).toEqual([])
})

it.each([
  { links: ['1', '2', '-1'], levels: ['2', '1', '0'] },
  { links: ['-1', '0'], levels: ['0', '0'] },
  { links: ['9', undefined], levels: ['0', '0'] },
])('finds $levels for chunks that depend on $links', ({ links, levels }) => {
  const line = analysedTranscript(links.map((_, index) => [word(`${index}番`)]))
  const { paragraphs } = line.japaneseAnalysis!
  const chunks = paragraphs[0]!.chunks.map((chunk, index) => ({ ...chunk, link: links[index] }))
  const linked = { paragraphs: [{ ...paragraphs[0]!, chunks }] }
  const result = japaneseSubtitleChunks({ ...line, japaneseAnalysis: linked })
  expect(result?.map(({ linkLevel }) => linkLevel)).toEqual(levels)
})

it('has no chunks when the analysis is of another line', () => {
  expect(japaneseSubtitleChunks({ ...analysedTranscript([[ate]]), targetText: '犬' })).toBeNull()
})

it.each([
  ['タベル', 'たべる'],
  ['トウキョウ', 'とうきょう'],
  ['クヮー', 'くわあ'],
  ['Tシャツ', 'Tしゃつ'],
])('writes %s as %s', (katakana, hiragana) => {
  expect(japaneseReadingHiragana(katakana)).toBe(hiragana)
})

it.each([
  [' ', 'ア', undefined, undefined],
  ['。', 'マル', '記号', undefined],
  ['は', 'ハ', '助詞', 'wa'],
  ['は', 'ハ', '名詞', 'ha'],
  ['を', 'ヲ', '助詞', 'o'],
  ['こんにちは', 'こんにちは', '感嘆詞', 'konnichiwa'],
  ['こんにちは', 'コンニチハ', '感動詞', 'konnichiwa'],
  ['または', 'または', '接続詞', 'matawa'],
  ['ではない', 'ではない', '連語', 'dewanai'],
  ['べきではない', 'べきではない', '連語', 'bekidewanai'],
  ['なくてはいけない', 'なくてはいけない', '連語', 'nakutewaikenai'],
  ['第二波', 'だいには', '名詞', 'dainiha'],
  ['花', 'はな', '名詞', 'hana'],
  ['とはずがたり', 'とはずがたり', '名詞', 'tohazugatari'],
  ['パーティー', 'パーティー', '名詞', 'paatii'],
  ['猫', ' ', undefined, undefined],
])('%o, read %o as %o, sounds %o', (surface, reading, pos, romaji) => {
  expect(japaneseReadingRomaji(surface, reading, pos)).toBe(romaji)
})
