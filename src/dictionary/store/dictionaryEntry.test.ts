import { expect, it } from 'vitest'
import {
  projectDictionaryExtensions,
  projectSenseAnnotations,
  soundEntries,
  validateEntries,
  type DictionaryEntry,
} from './dictionaryEntry'
import { parseStudyPackage } from './studyPackage'

const ID = '0123abcd-0000-4000-8000-0123456789ab'
const OTHER_ID = '0123abcd-0000-4000-8000-0123456789ac'

const sense = (more: object = {}) => ({
  parts_of_speech: ['n'],
  gloss: ['cat'],
  examples: null,
  ...more,
})
const entry = (more: object = {}) =>
  ({
    id: ID,
    word: '猫',
    reading: 'ねこ',
    gloss: 'cat',
    senses: [sense()],
    authorityKey: 'neko',
    definitionSource: 'dictionary',
    ...more,
  }) as DictionaryEntry
const withSense = (more: object) => entry({ senses: [sense(more)] })
const extensions = (more: object = {}) => ({ related: [], phrases: [], inflections: [], ...more })
const withExtensions = (more: object) => entry({ extensions: extensions(more) })
const withoutKey = (name: string, record: object) =>
  Object.fromEntries(Object.entries(record).filter(([key]) => key !== name))

const MEMBERSHIP = 'Invalid dictionary membership.'
const ENTRY = 'Invalid dictionary entry.'
const SENSES = 'Invalid dictionary senses.'
const EXTENSIONS = 'Invalid dictionary extensions.'

it.each([
  ['nothing', []],
  ['two words', [entry(), entry({ id: OTHER_ID })]],
  ['a word without reading, gloss and senses', [entry({ reading: '', gloss: null, senses: [] })]],
  ['fields it does not know', [entry({ added: 1 })]],
  [
    'the longest form and accent',
    [
      entry({
        pitchAccent: '0'.repeat(32),
        forms: [{ layer: 'writing', surface: 'ね'.repeat(200) }],
      }),
    ],
  ],
  [
    'a full sense',
    [
      withSense({
        explanation: 'a pet',
        examples: [{ target_text: '猫だ。', support_text: 'A cat.', source: 'x' }],
        annotations: { japanese: '動物' },
      }),
    ],
  ],
  [
    'full extensions',
    [
      withExtensions({
        related: [{ kind: 'synonym', words: [{ text: 'ニャンコ', identityId: OTHER_ID }] }],
        phrases: [{ text: '猫の手', words: [], translation: '' }],
        inflections: [{ kind: 'verb', rows: [{ label: 'te form', plain: { text: '見て' } }] }],
      }),
    ],
  ],
  ['empty extensions', [entry({ extensions: null })]],
])('accepts %s', (_what, entries) => {
  expect(() => validateEntries(entries)).not.toThrow()
})

it.each([
  ['no list', { 0: entry() }, MEMBERSHIP],
  ['one word twice, before looking at it', [{ id: ID }, { id: ID }], MEMBERSHIP],
  ['what is no word', [null], SENSES],
  ['an id in upper case', [entry({ id: ID.toUpperCase() })], ENTRY],
  ['a public id', [entry({ id: `idn_${ID.replaceAll('-', '')}` })], ENTRY],
  ['an empty word', [entry({ word: '' })], ENTRY],
  ['a word without a gloss', [withoutKey('gloss', entry())], ENTRY],
  ['null in place of forms', [entry({ forms: null })], ENTRY],
  [
    'a form that is too long',
    [entry({ forms: [{ layer: 'writing', surface: 'ね'.repeat(201) }] })],
    ENTRY,
  ],
  [
    'a form with another key',
    [entry({ forms: [{ layer: 'reading', surface: 'ね', x: 1 }] })],
    ENTRY,
  ],
  ['an empty accent', [entry({ pitchAccent: '' })], ENTRY],
  ['an accent that is too long', [entry({ pitchAccent: '0'.repeat(33) })], ENTRY],
  ['a sense without examples', [entry({ senses: [withoutKey('examples', sense())] })], SENSES],
  ['a sense without meanings', [withSense({ gloss: [] })], SENSES],
  [
    'an example without translation',
    [withSense({ examples: [{ target_text: 'x', support_text: '' }] })],
    SENSES,
  ],
  ['an unknown annotation', [withSense({ annotations: { korean: 'x' } })], SENSES],
  ['a number as annotation', [withSense({ annotations: { reading: 5 } })], SENSES],
  ['extensions before the id', [entry({ id: 'x', extensions: [] })], EXTENSIONS],
  [
    'extensions that lack a list',
    [entry({ extensions: { related: [], phrases: [] } })],
    EXTENSIONS,
  ],
  [
    'an unknown kind of relation',
    [withExtensions({ related: [{ kind: 'rhyme', words: [] }] })],
    EXTENSIONS,
  ],
  [
    'an inflection without label',
    [withExtensions({ inflections: [{ kind: 'verb', rows: [{ label: '' }] }] })],
    EXTENSIONS,
  ],
  [
    'a related word with an id in upper case',
    [
      withExtensions({
        related: [{ kind: 'related', words: [{ text: 'x', identityId: ID.toUpperCase() }] }],
      }),
    ],
    EXTENSIONS,
  ],
])('refuses %s', (_what, entries, message) => {
  expect(() => validateEntries(entries)).toThrow(message)
})

it('shows what is stored of extensions and annotations', () => {
  expect(projectDictionaryExtensions(extensions())).toEqual(extensions())
  expect(projectDictionaryExtensions(null)).toBeUndefined()
  expect(projectSenseAnnotations({ x: 'x', chinese: 5, reading: 'ねこ' })).toEqual({
    reading: 'ねこ',
  })
  for (const nothing of [{}, ['ねこ'], null])
    expect(projectSenseAnnotations(nothing)).toBeUndefined()
})

const manifest = { schemaVersion: 2, supportLanguage: 'en', wordbookIds: ['n5'], entryCount: 1 }
it('keeps of a list what can be stored, each word once', () => {
  const [sound, other] = [entry(), entry({ id: OTHER_ID })]
  expect(soundEntries([sound, withSense({ gloss: [] }), null, entry(), other])).toEqual([
    sound,
    other,
  ])
})

const studyPackage = (more: object = {}) => ({
  schemaVersion: 2,
  targetLanguage: 'ja',
  supportLanguage: 'en',
  wordbooks: [{ id: 'n5', identityIds: [ID] }],
  entries: [entry()],
  ...more,
})

it('reads a study package', () => {
  expect(parseStudyPackage(manifest, JSON.stringify(studyPackage()))).toEqual(studyPackage())
  expect(() => parseStudyPackage(manifest, '{')).toThrow(SyntaxError)
})

const INCOMPATIBLE = 'Incompatible dictionary package.'
it.each([
  ['nothing', null, {}, INCOMPATIBLE],
  ['an earlier manifest', studyPackage(), { schemaVersion: 1 }, INCOMPATIBLE],
  ['another language', studyPackage({ supportLanguage: 'zh-CN' }), {}, INCOMPATIBLE],
  ['a missing word', studyPackage(), { entryCount: 2 }, INCOMPATIBLE],
  ['an invalid word', studyPackage({ entries: [entry({ word: '' })] }), {}, ENTRY],
  ['a wordbook that is missing', studyPackage({ wordbooks: [] }), {}, MEMBERSHIP],
  [
    'one wordbook more',
    studyPackage({ wordbooks: [...studyPackage().wordbooks, { id: 'n4', identityIds: [] }] }),
    {},
    MEMBERSHIP,
  ],
  [
    'a wordbook with a word that is not there',
    studyPackage({ wordbooks: [{ id: 'n5', identityIds: [OTHER_ID] }] }),
    {},
    MEMBERSHIP,
  ],
  [
    'a wordbook with one word twice',
    studyPackage({ wordbooks: [{ id: 'n5', identityIds: [ID, ID] }] }),
    {},
    MEMBERSHIP,
  ],
])('refuses a study package with %s', (_what, content, expected, message) => {
  expect(() => parseStudyPackage({ ...manifest, ...expected }, JSON.stringify(content))).toThrow(
    message,
  )
})
