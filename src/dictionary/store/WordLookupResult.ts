import type { DictionaryExample, DictionaryExtensions, SenseAnnotations } from './dictionaryEntry'

/** What a word means, as screens show it. */
export type WordLookupResult = {
  query: string
  targetLanguage: string
  supportLanguage: string
  /** Exactly one. */
  entries: readonly WordLookupEntry[]
  /** False once the word is saved in this space. */
  canSaveVocabulary: boolean
}

export type WordLookupEntry = {
  /** The public id, "idn_…". */
  identityId: string
  headword: string
  reading?: string
  pitchAccent?: string
  extensions?: DictionaryExtensions
  tags: readonly string[]
  frequencies: readonly unknown[]
  /** The first sense of the first group is the primary one. */
  definitions: readonly { source?: string; senses: readonly WordLookupSense[] }[]
}

export type WordLookupSense = {
  annotations?: SenseAnnotations
  explanation?: string
  partsOfSpeech: readonly string[]
  /** At least one. */
  glosses: readonly string[]
  examples: readonly DictionaryExample[]
}
