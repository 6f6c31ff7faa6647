/*
 * Ids and search matches both lead to a row number, and an entry is made from that row and a
 * language.
 */
import type { DictionaryEntry } from '../../../src/dictionary/store/dictionaryEntry.ts'
import type { Language } from '../../content/Content.ts'
import type { SearchIndex } from './searchIndex.ts'

/** One source of entries, in numbered rows. */
export type Shelf = {
  rowOf(id: string): number | undefined
  entry(row: number, language: Language): DictionaryEntry
  index(language: Language): SearchIndex
}
