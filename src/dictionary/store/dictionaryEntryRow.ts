/*
 * Turns one dictionary entry into the row to store and the terms to index. The row id joins entry
 * id and language, so one identity has a separate row per language.
 */
import { dictionaryIndexTerms, dictionarySearchDocument } from '@/dictionary/text/dictionarySearch'
import type { DictionaryEntry } from './dictionaryEntry'

export type DictionaryEntryRow = ReturnType<typeof dictionaryEntryRow>['row']

/** An entry as it is stored, and its terms for the index. The same entry gives the same texts. */
export function dictionaryEntryRow(
  entry: DictionaryEntry,
  supportLanguage: string,
  packageRevision: string | null,
) {
  // Used twice: stored as JSON in the row and turned into index terms. Terms can therefore be made
  // again from a stored row, as `copyLegacyEntries` does.
  const document = dictionarySearchDocument(entry)
  return {
    row: {
      id: `${entry.id}:${supportLanguage}`,
      identity_id: entry.id,
      support_language: supportLanguage,
      package_revision: packageRevision,
      word: entry.word,
      reading: entry.reading,
      gloss: entry.gloss,
      senses: JSON.stringify(entry.senses),
      forms: JSON.stringify(entry.forms ?? []),
      search_document: JSON.stringify(document),
      authority_key: entry.authorityKey,
      definition_source: entry.definitionSource,
      pitch_accent: entry.pitchAccent ?? null,
      extensions: JSON.stringify(entry.extensions ?? null),
    },
    terms: dictionaryIndexTerms(document, supportLanguage),
  }
}
