import { expect, it } from 'vitest'
import { PARTS_OF_SPEECH } from '../../../local-services/content/language/partsOfSpeech.ts'
import { headwordRomaji } from './headwordRomaji'
import { phraseSegments } from './phraseSegments'
import { entryWith, sense } from './sampleEntry.fixture'
import { senseRows } from './senseRows'
import { wordOfEntry, wordOfTerm } from './wordLayers'

it.each([
  { terms: ['食', '食べる', 'ご飯'], cut: '[ご飯]を[食べる]', why: 'the longest word wins' },
  { terms: ['飲む', ''], cut: 'ご飯を食べる', why: 'nothing of it occurs' },
  { terms: ['ご飯を食べる'], cut: '[ご飯を食べる]', why: 'it is one word' },
])('cuts a phrase into $cut when $why', ({ terms, cut }) => {
  const segments = phraseSegments(
    'ご飯を食べる',
    terms.map((text) => ({ text })),
  )
  expect(segments.map(({ text, match }) => (match ? `[${text}]` : text))).toEqual(
    cut.match(/\[.*?\]|[^[]+/g),
  )
})

it.each([
  {
    other: { reading: 'たべる', pitchAccent: '2' },
    tags: ['v', 'v'],
    why: 'all agree with the headline',
  },
  { other: { pitchAccent: '0' }, tags: ['v', 'v · 0'], why: 'an accent differs' },
  { other: { reading: 'くう' }, tags: ['v · たべる · 2', 'v · くう'], why: 'a reading differs' },
])('tags the senses $tags when $why', ({ other, tags }) => {
  const senses = [{ reading: 'たべる', pitchAccent: '2' }, other].map((annotations) =>
    sense('eat', { partsOfSpeech: ['v'], annotations }),
  )
  expect(senseRows(entryWith(...senses), 'たべる').map((row) => row.tags)).toEqual(tags)
})

it('names the parts of speech that a dictionary abbreviates, and leaves the others as they are', () => {
  const entry = entryWith(
    sense('study', { partsOfSpeech: ['n', 'vs', 'vt', 'v5k-s', 'godan verb'] }),
  )
  expect(senseRows(entry, '')[0]?.tags).toBe('名词 · 动词 · godan verb')
})

it.each([
  ...Object.values(PARTS_OF_SPEECH.particle.name).map((pos) => ({ pos, romaji: 'wa' })),
  { pos: 'prt', romaji: 'wa' },
  { pos: PARTS_OF_SPEECH.noun.name.en, romaji: 'ha' },
])('spells は as "$romaji" where its entry calls it $pos', ({ pos, romaji }) => {
  expect(headwordRomaji('は', 'は', pos)).toBe(romaji)
})

it('says nothing of a sense twice', () => {
  const entry = entryWith(
    sense('吃', { annotations: { chinese: ' 吃 ' }, explanation: '吃' }),
    sense('吃', { annotations: { chinese: '进食' }, explanation: '进食 ' }),
  )
  expect(senseRows(entry, '')).toMatchObject([
    { chinese: '', explanation: '' },
    { chinese: '进食', explanation: '' },
  ])
})

it("opens a term as the caller's own word, by its identity or its text, and else by a query", () => {
  const id = crypto.randomUUID()
  const known = wordOfEntry({ id, word: '飲む', reading: 'のむ' }, undefined)
  expect(wordOfTerm({ text: '呑む', identityId: id }, [known])).toBe(known)
  expect(wordOfTerm({ text: '飲む' }, [known])).toBe(known)
  expect(wordOfTerm({ text: 'パン' }, [known])).toMatchObject({ id: 'query:パン', reading: 'パン' })
})
