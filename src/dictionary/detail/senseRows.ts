/*
 * Turns an entry into the rows that are drawn for its senses, flattening its definitions into one
 * list and emptying texts that would repeat another.
 */
import type { WordLookupEntry, WordLookupSense } from '@/dictionary/store/WordLookupResult'
import { joinGlosses } from '@/i18n/translator'
import { partOfSpeechNames } from './partOfSpeechNames'

/** One sense as it is shown. What only repeats something else is left empty. */
export type SenseRow = {
  gloss: string
  tags: string
  japanese: string
  chinese: string
  explanation: string
}

export const sensesOf = (entry: WordLookupEntry | null | undefined): WordLookupSense[] =>
  entry?.definitions.flatMap(({ senses }) => senses) ?? []

export function senseRows(entry: WordLookupEntry | null, headlineReading: string): SenseRow[] {
  const senses = sensesOf(entry)
  // One differing reading is enough to show them all. With the headline にち, senses read にち and ひ
  // both get their reading as a tag; if both were にち, neither would.
  const readingsDiffer = senses.some(
    ({ annotations }) => annotations?.reading && annotations.reading !== headlineReading,
  )
  return senses.map(({ glosses, partsOfSpeech, annotations = {}, ...sense }) => {
    const gloss = joinGlosses(glosses)
    const reading = readingsDiffer && annotations.reading
    const { pitchAccent } = annotations
    // An accent equal to the entry's is left out unless the sense shows its reading. With '2' on
    // the entry, a sense with '0' shows it.
    const accent = (reading || pitchAccent !== entry?.pitchAccent) && pitchAccent
    const chinese = annotations.chinese?.trim() ?? ''
    const explanation = sense.explanation?.trim() ?? ''
    return {
      gloss,
      tags: [...partOfSpeechNames(partsOfSpeech), reading, accent].filter(Boolean).join(' · '),
      japanese: annotations.japanese ?? '',
      chinese: chinese === gloss ? '' : chinese,
      explanation: explanation === gloss || explanation === chinese ? '' : explanation,
    }
  })
}
