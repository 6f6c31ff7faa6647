import type { DictionaryEntry } from '../../../src/dictionary/store/dictionaryEntry.ts'
import { dictionaryInflectionTags } from '../../../src/dictionary/text/inflectionTags.ts'
import type { Language, PartOfSpeech, Translated } from '../../content/Content.ts'
import { dictionaryEntry } from '../../content/dictionaryEntry.ts'
import { loadContent } from '../../content/loadContent.ts'
import { lazy } from '../../lazy.ts'
import { createSearchIndex, type SearchIndex } from './searchIndex.ts'
import type { Shelf } from './Shelf.ts'

/** A sense lists its meanings with these between them. */
const MEANING_SEPARATOR = /[,;，；、]/

/** The names by which `dictionaryInflectionTags` knows the conjugation classes. */
const CLASS_NAMES: Partial<Record<PartOfSpeech, string>> = {
  noun: 'vs', // the content doesn't say which nouns take する
  godan: '一类动词',
  ichidan: '二类动词',
  irregular: '三类动词',
  'i-adjective': '形容词',
  'na-adjective': '形容动词',
}

const rows = lazy(() => new Map(loadContent().words.map(({ id }, row) => [id, row])))
const entries = new Map<string, DictionaryEntry>()
const indexes = new Map<Language, SearchIndex>()

/** The words of our own content, explained in every support language. */
export const contentShelf: Shelf = {
  rowOf: (id) => rows().get(id),

  entry(row, language) {
    const key = `${row} ${language}`
    const entry = entries.get(key) ?? dictionaryEntry(loadContent().words[row]!, language)
    entries.set(key, entry)
    return entry
  },

  index(language) {
    const index = indexes.get(language) ?? buildIndex(language)
    indexes.set(language, index)
    return index
  },
}

function buildIndex(language: Language): SearchIndex {
  const { words } = loadContent()
  const meanings = (senses: readonly Translated[]) =>
    senses.flatMap((sense) => sense[language].split(MEANING_SEPARATOR))
  const index = createSearchIndex((row) => {
    const { partOfSpeech, reading } = words[row]!
    return dictionaryInflectionTags([CLASS_NAMES[partOfSpeech] ?? ''], reading)
  })
  for (const [row, { word, reading, spellings, otherReadings, senses }] of words.entries()) {
    index.add(row, [word, reading, ...spellings, ...otherReadings], meanings(senses.slice(0, 1)))
  }
  // A word's first meaning counts more than another word's second.
  for (const [row, { senses }] of words.entries()) index.add(row, [], meanings(senses.slice(1)))
  return index
}
