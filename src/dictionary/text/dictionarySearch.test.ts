/*
 * Checks the path from dictionary texts to search keys: normalizing, splitting into words,
 * inflection tags, the stored search document, its index terms and the plan for a query. Most
 * checks are tables with one case a row. TABERU is the common sample entry; tests that need
 * another one spread it into a changed copy, so they do not depend on each other's order.
 */
import { expect, it } from 'vitest'
import {
  dictionaryIndexTerms,
  dictionaryQuery,
  dictionarySearchDocument,
  type SearchableEntry,
} from './dictionarySearch'
import { dictionaryWords, normalizeDictionaryText } from './dictionaryText'
import { dictionaryInflectionTags } from './inflectionTags'

it.each([
  ['ﾀﾍﾞﾙ', 'たべる'],
  ['スーパー', 'すーぱー'],
  ['ァヴ・一ヶ月', 'ぁゔ・一ヶ月'],
  ['ＡＢＣ　Ｄ', 'abc d'],
  ['  \u3000 ', ''],
  ['食ベル \n 物', '食べる 物'],
])('compares "%s" as "%s"', (text, normalized) => {
  expect(normalizeDictionaryText(text)).toBe(normalized)
})

it.each([
  ['Don’t stop—now!', ['don’t', 'stop', 'now']],
  ["rock 'n' roll", ['rock', 'n', 'roll']],
  ['食べる 物、2つ', ['食べる', '物', '2つ']],
  ['…', []],
])('finds the words of "%s"', (text, words) => {
  expect(dictionaryWords(text)).toEqual(words)
})

// The reading decides between classes that share a label: 三类动词 gives the する tags for べんきょうする, vk
// for くる and nothing for たべる.
it.each([
  [['v1', 'vt'], '', ['v1', 'v1-s']],
  [['一类动词'], 'いく', ['v5k', 'v5k-s']],
  [['一類動詞'], 'いっ', []],
  [['二類動詞'], 'たべる', ['v1', 'v1-s']],
  [['三类动词'], 'べんきょうする', ['vs', 'vs-i', 'vs-s', 'vs-c']],
  [['三類動詞'], 'くる', ['vk']],
  [['三类动词'], 'たべる', []],
  [['形容詞'], '', ['adj-i', 'adj-ix']],
  [['形容动词'], '', ['adj-na']],
  [['n', 'exp', 'vi'], '', []],
  [['vs-s'], '', ['vs-s', 'vs-i']],
])('%j, read "%s", inflects as %j', (partsOfSpeech, reading, tags) => {
  expect(dictionaryInflectionTags(partsOfSpeech, reading)).toEqual(tags)
})

const TABERU: SearchableEntry = {
  word: '食べる',
  reading: 'たべる',
  gloss: 'to eat',
  forms: [{ layer: 'writing', surface: '喰べる' }],
  senses: [{ gloss: ['to eat'], parts_of_speech: ['v1', 'vt'] }],
}

it('keeps what a word is found by', () => {
  // As text, since rows are compared that way.
  expect(JSON.stringify(dictionarySearchDocument(TABERU))).toBe(
    JSON.stringify({
      revision: 4,
      tags: ['v1', 'v1-s'],
      aliases: [
        { key: '食べる', field: 'word' },
        { key: 'たべる', field: 'reading' },
        { key: 'taberu', field: 'romaji' },
        { key: '喰べる', field: 'word' },
      ],
      senses: [{ index: 0, text: 'to eat', key: 'to eat', words: ' to eat ', pos: ['v1', 'vt'] }],
    }),
  )
})

it.each([
  { why: 'Latin letters have no romaji', reading: 'CD', aliases: ['reading cd'] },
  {
    why: 'katakana is found as hiragana',
    reading: 'カメラ',
    aliases: ['reading かめら', 'romaji kamera'],
  },
  {
    why: 'a repeated reading adds nothing, a writing like it does',
    reading: 'ねこ',
    forms: [
      { layer: 'reading', surface: 'ネコ' },
      { layer: 'writing', surface: 'ネコ' },
    ] as const,
    aliases: ['reading ねこ', 'romaji neko', 'word ねこ'],
  },
])('$why', ({ reading, forms, aliases }) => {
  // Rows without forms pass undefined, which overrides the forms of TABERU, so 喰べる adds no alias.
  // Repeats are dropped by field and key together: ネコ vanishes as a reading but stays as a word.
  const found = dictionarySearchDocument({ ...TABERU, word: '', reading, forms }).aliases
  expect(found.map(({ field, key }) => `${field} ${key}`)).toEqual(aliases)
})

it('takes a reading of any length', () => {
  const reading = 'あ'.repeat(10_000)
  // The romaji comes third, after the word and the reading and before the aliases from forms.
  expect(dictionarySearchDocument({ ...TABERU, reading }).aliases[2]?.key).toBe('a'.repeat(10_000))
})

it.each([
  { why: 'no gloss', gloss: null, added: [] },
  { why: 'a gloss that a sense has, too', gloss: 'To  Eat', added: [] },
  {
    why: 'a gloss of its own',
    gloss: 'eat!',
    added: [{ index: 0, text: 'eat!', key: 'eat!', words: ' eat ', pos: ['v1', 'vt'] }],
  },
])('adds $added.length senses for $why', ({ gloss, added }) => {
  // The first sense is TABERU's own and is cut off. An added gloss takes index 0 and the parts of
  // speech of the first sense; "To  Eat" is normalized to the key that is there already.
  expect(dictionarySearchDocument({ ...TABERU, gloss }).senses.slice(1)).toEqual(added)
})

it('spells every character of a term', () => {
  const terms = dictionaryIndexTerms(dictionarySearchDocument(TABERU), 'en').split(' ')
  // Four aliases, eleven different characters in them, and seven terms for the gloss make 22.
  expect(terms).toHaveLength(22)
  // The first four terms belong to 食べる. Of たべる only た is new, as べ and る were added before.
  expect(terms.slice(4, 7)).toEqual([
    'a00305f00307900308b',
    'k00305f',
    'a000074000061000062000065000072000075',
  ])
  expect(terms.slice(15)).toEqual([
    'g00006500006ezt00007400006f000020000065000061000074',
    'g00006500006ezw00007400006f',
    'g00006500006ezw000065000061000074',
    'g00006500006ezc000074',
    'g00006500006ezc00006f',
    'g00006500006ezc000065',
    'g00006500006ezc000061',
  ])
})

// A blank rules kana out, and so do letters that are left over after the conversion, as in
// "xtaberuq".
it.each([
  ['Taberu', ['taberu', 'たべる']],
  ["kon'ya", ["kon'ya", 'こんや']],
  ['kon’ya', ['kon’ya', 'こんや']],
  ['tabe ru', ['tabe ru']],
  ['xtaberuq', ['xtaberuq']],
  ['', ['']],
])('looks "%s" up as %j', (text, variants) => {
  expect(dictionaryQuery(text)).toMatchObject({ key: variants[0], variants, wildcard: false })
})

it('looks an inflected word up in its dictionary form, but not a pattern', () => {
  // The steps run from the end of the word inwards: ない goes, 行か changes its tag, and か becomes く.
  // Other classes may fit as well, so the list only has to contain this form.
  expect(dictionaryQuery('行かない').deconjugations).toContainEqual({
    key: '行く',
    tag: 'v5k',
    steps: ['negative', '(mizenkei)', "('a' stem)"],
  })
  expect(dictionaryQuery('食べ*')).toMatchObject({ wildcard: true, deconjugations: [] })
  // Too long in romaji, but not in kana.
  expect(dictionaryQuery(`${'ta'.repeat(20)}beta`).deconjugations.length).toBeGreaterThan(0)
})
