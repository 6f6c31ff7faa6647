// The local services load this in plain Node.js, so it and what it imports name their files in full.
import { toHiragana, toRomaji } from 'wanakana'
import { inPieces } from '../../lib/inPieces.ts'
import { deconjugateDictionaryQuery, type DeconjugatedForm } from './deconjugation.ts'
import type { DictionaryEntry } from '@/dictionary/store/dictionaryEntry'
import { dictionaryWords, normalizeDictionaryText } from './dictionaryText.ts'
import { dictionaryInflectionTags } from './inflectionTags.ts'
import { DICTIONARY_SEARCH_LIMITS } from './searchLimits.ts'

export const DICTIONARY_SEARCH_REVISION = DICTIONARY_SEARCH_LIMITS.revision
export const DICTIONARY_MAX_QUERY_UTF16 = DICTIONARY_SEARCH_LIMITS.maxQueryUtf16

/** What an entry is found by. It is stored as JSON and compared as text: the order of keys counts. */
export type DictionarySearchDocument = {
  revision: number
  tags: readonly string[]
  aliases: readonly SearchAlias[]
  senses: readonly SearchSense[]
}

export type SearchAlias = { key: string; field: 'word' | 'reading' | 'romaji' }

export type SearchSense = {
  index: number
  text: string
  key: string
  /** With a blank before and after, so that whole words can be found. */
  words: string
  pos: readonly string[]
}

export type SearchableEntry = Pick<DictionaryEntry, 'word' | 'reading' | 'gloss' | 'forms'> & {
  senses: readonly { parts_of_speech?: readonly string[]; gloss?: readonly string[] }[]
}

export function dictionarySearchDocument(entry: SearchableEntry): DictionarySearchDocument {
  const partsOfSpeech = entry.senses.flatMap((sense) => sense.parts_of_speech ?? [])
  return {
    revision: DICTIONARY_SEARCH_REVISION,
    tags: dictionaryInflectionTags(partsOfSpeech, normalizeDictionaryText(entry.reading)),
    aliases: aliasesOf(entry),
    senses: sensesOf(entry),
  }
}

function aliasesOf({ word, reading, forms }: SearchableEntry): SearchAlias[] {
  const aliases = new Map<string, SearchAlias>()
  const add = (field: SearchAlias['field'], text: string) => {
    const key = normalizeDictionaryText(text)
    if (key && !aliases.has(`${field} ${key}`)) aliases.set(`${field} ${key}`, { key, field })
  }
  const addReading = (text: string) => {
    add('reading', text)
    if (/[\u3041-\u30ff]/.test(text)) add('romaji', inPieces(text.normalize('NFKC'), toRomaji))
  }
  add('word', word)
  addReading(reading)
  for (const { layer, surface } of forms ?? []) {
    if (layer === 'reading') addReading(surface)
    else add('word', surface)
  }
  return [...aliases.values()]
}

function sensesOf({ senses, gloss }: SearchableEntry): SearchSense[] {
  const found = senses.flatMap(({ gloss: texts, parts_of_speech: pos }, index) =>
    (texts ?? []).filter(Boolean).map((text) => searchSense(index, text, pos)),
  )
  if (gloss && !found.some(({ key }) => key === normalizeDictionaryText(gloss))) {
    found.push(searchSense(0, gloss, senses[0]?.parts_of_speech))
  }
  return found
}

function searchSense(index: number, text: string, pos: readonly string[] = []): SearchSense {
  const key = normalizeDictionaryText(text)
  return { index, text, key, words: ` ${dictionaryWords(text).join(' ')} `, pos }
}

/**
 * The document as terms for the full-text index. Its tokenizer knows no Japanese, and would change
 * Latin letters: so each character is spelled as a number, and what a term stands for by a letter.
 */
export function dictionaryIndexTerms(
  { aliases, senses }: DictionarySearchDocument,
  supportLanguage: string,
): string {
  const terms = new Set<string>()
  const addCharacters = (prefix: string, text: string) => {
    for (const character of text) if (character.trim()) terms.add(prefix + codeOf(character))
  }
  for (const { key } of aliases) {
    terms.add(`a${codeOf(key)}`)
    addCharacters('k', key)
  }
  const gloss = `g${codeOf(supportLanguage)}z`
  for (const { key } of senses) {
    terms.add(`${gloss}t${codeOf(key)}`)
    for (const word of dictionaryWords(key)) terms.add(`${gloss}w${codeOf(word)}`)
    addCharacters(`${gloss}c`, key)
  }
  return [...terms].join(' ')
}

function codeOf(text: string): string {
  return Array.from(text, (character) =>
    character.codePointAt(0)!.toString(16).padStart(6, '0'),
  ).join('')
}

/** How a search text is looked up: as written, in kana, and as an inflection of other words. */
export type DictionaryQueryPlan = {
  key: string
  wildcard: boolean
  variants: readonly string[]
  deconjugations: readonly DeconjugatedForm[]
}

export function dictionaryQuery(text: string): DictionaryQueryPlan {
  const key = normalizeDictionaryText(text)
  const wildcard = /[*?]/.test(key)
  const variants = [...new Set([key, ...kanaOf(key)])]
  return {
    key,
    wildcard,
    variants,
    deconjugations: wildcard
      ? []
      : variants.flatMap((variant) => deconjugateDictionaryQuery(variant).forms),
  }
}

/** Romaji in hiragana, when all of it can be read that way. */
function kanaOf(key: string): string[] {
  if (!/^[a-z'’-]+$/.test(key)) return []
  // Phones type the curly apostrophe, and the converter knows the straight one only.
  const kana = toHiragana(key.replaceAll('’', "'"))
  return /[a-z]/.test(kana) ? [] : [normalizeDictionaryText(kana)]
}
