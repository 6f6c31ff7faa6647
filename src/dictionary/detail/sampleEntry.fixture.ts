/*
 * Builds dictionary entries for tests, from a bare sense up to an entry with related words and a
 * phrase.
 */
import type { WordLookupEntry, WordLookupSense } from '@/dictionary/store/WordLookupResult'

/**
 * The gloss is split at "; ", so "to live on; to make a living" becomes two glosses. `more` is
 * spread last and replaces whole fields.
 */
export const sense = (gloss: string, more: Partial<WordLookupSense> = {}): WordLookupSense => ({
  glosses: gloss.split('; '),
  partsOfSpeech: ['ichidan verb'],
  examples: [],
  ...more,
})

/**
 * All senses go into one definition; without arguments that definition is empty.
 */
export const entryWith = (...senses: WordLookupSense[]): WordLookupEntry => ({
  identityId: 'idn_食べた',
  headword: '食べる',
  reading: 'たべる',
  pitchAccent: '2',
  tags: [],
  frequencies: [],
  definitions: [{ senses }],
})

/**
 * パン has neither reading nor meaning, which covers a term with text alone.
 */
export const richEntry: WordLookupEntry = {
  ...entryWith(
    sense('to eat', { annotations: { japanese: '食物をかんで、のみこむ。' } }),
    sense('to live on; to make a living', { explanation: 'Mostly in the form 食べていく.' }),
    sense('to take (a meal)'),
  ),
  extensions: {
    related: [
      {
        kind: 'synonym',
        words: [{ text: '召し上がる', reading: 'めしあがる', meaning: 'to eat (polite)' }],
      },
      {
        kind: 'related',
        words: [{ text: '飲む', reading: 'のむ', meaning: 'to drink' }, { text: 'パン' }],
      },
    ],
    phrases: [
      {
        text: 'ご飯を食べる',
        words: [{ text: 'ご飯' }, { text: '食べる' }],
        translation: 'to have a meal',
      },
    ],
    inflections: [],
  },
}
