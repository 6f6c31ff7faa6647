/*
 * Checks when a clip is headed by the form that is spoken in it and when the dictionary's form
 * stays. Each case builds a transcript of one analysed word through `forms`, and changes a single
 * condition against a word that would otherwise qualify.
 */
import { expect, it } from 'vitest'
import { analysedTranscript, type WordFixture } from './analysedTranscript.fixture'
import { resolveTargetHeaderForms, type TargetHeaderEntry } from './resolveTargetHeaderForms'

const eat = { literal: '食べ', pos: 'Doushi' }
const particle = (literal: string, pos2?: string) => ({ literal, pos: 'Joshi', pos2 })
/**
 * Makes one sense per label, so entry(['phrase', 'v1']) has two senses and only the first is an
 * expression. An empty list gives an entry without senses.
 */
const entry = (labels: string[], inflections?: unknown[]): TargetHeaderEntry => ({
  definitions: [{ senses: labels.map((label) => ({ partsOfSpeech: [label] })) }],
  extensions: { inflections },
})

function forms(
  tokens: WordFixture['tokens'],
  { written = '食べる', surface, ...more }: Record<string, unknown> = {},
) {
  const clipForm = tokens.map(({ literal }) => literal).join('')
  // The learned surface is the whole word unless a case passes a shorter one, as with 食べ out of
  // 食べた.
  const learned = { tokenId: 't', surface: String(surface ?? clipForm), identityId: 'idn_1' }
  const transcript = analysedTranscript([[{ learningTokenIds: ['t'], tokens }]], [learned])
  // `more` is spread last so that a case can override the defaults, even with undefined, as the
  // one without an `identityId` does.
  const given = { targetWrittenForm: String(written), transcript, identityId: 'idn_1', ...more }
  return resolveTargetHeaderForms(given)
}

it.each([
  { tokens: [eat, { literal: 'た', pos: 'Jo:Doushi' }], spoken: '食べた' },
  { tokens: [eat, particle('て', '接続助詞')], spoken: '食べて' },
  { tokens: [eat, particle('ながら', '*')], spoken: '食べながら' },
  { tokens: [{ literal: '早く', pos: 'Meshi', inflectionForm: '連用形' }], spoken: '早く' },
])('heads the clip with $spoken', ({ tokens, spoken }) => {
  expect(forms(tokens)).toEqual({ headline: spoken, baseForm: '食べる' })
})

// The columns are the reason, the tokens, the overrides and the expected headline, which is 食べる
// when left out. The noun 食 carries 終止形-一般, which counts as uninflected because only the start of
// the form is compared.
it.each<[string, WordFixture['tokens'], Record<string, unknown>?, string?]>([
  ['it is said as it is written', [eat], { written: ' 食べ ' }, '食べ'],
  ['it is a pattern', [eat], { written: '〜食べる' }, '〜食べる'],
  ['it heads a card of another kind', [eat], { cardKind: 'grammar' }],
  ['nobody knows which word it is', [eat], { identityId: undefined }],
  ['a particle makes a phrase of it', [eat, particle('て', '接続助詞'), particle('は', '係助詞')]],
  ['a particle comes before it', [particle('て'), eat]],
  ['only a part of the word is learned', [eat, { literal: 'た' }], { surface: '食べ' }],
  ['the word is a noun', [{ literal: '食', pos: 'Meshi', inflectionForm: '終止形-一般' }]],
  ['the dictionary has a noun', [eat], { entry: entry(['名詞']) }],
  ['the dictionary has an expression', [eat], { entry: entry(['慣用句', 'Idiom'], [1]) }],
])('keeps the written form when %s', (_why, tokens, more, headline = '食べる') => {
  // No `baseForm` may be set here: it would only repeat the headline.
  expect(forms(tokens, more)).toEqual({ headline })
})

// Each entry leaves inflection possible: a mixed entry isn't an expression as a whole, and a
// single inflection outweighs the label 名詞.
it.each([
  ['one of its senses is an expression', entry(['phrase', 'v1'])],
  ['the dictionary inflects it', entry(['名詞'], [{}])],
  ['the dictionary says nothing about its kind', entry([])],
  ['the dictionary calls it 一类动词', entry(['一类动词'])],
])('heads the clip with the spoken form when %s', (_why, someEntry) => {
  expect(forms([eat], { entry: someEntry }).headline).toBe('食べ')
})
