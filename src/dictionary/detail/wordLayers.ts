import type { DictionaryTerm } from '@/dictionary/store/dictionaryEntry'
import { TEXT_REFERENCE } from '@/dictionary/store/wordLookup'
import type { WordLookupEntry } from '@/dictionary/store/WordLookupResult'
import { joinGlosses } from '@/i18n/translator'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { unstudied } from '@/learning/study/reads/unstudied'
import { asPublicId } from '@/lib/ids/publicIds'
import type { WordDetailState, WordSection } from './WordDetailState'

/** A word in the stack of sheets, as the learner left it. */
export type WordDetailLayer = {
  word: StudyWord
  detail: WordDetailState
  tab: WordSection | null
  meaningsExpanded: boolean
}

export const publicWordId = (id: string): string => asPublicId('idn_', id) ?? id
export const isSameWord = (a: string, b: string): boolean => publicWordId(a) === publicWordId(b)

/** The word that a term stands for: the caller's own record where it has one. */
export function wordOfTerm(term: DictionaryTerm, known: readonly StudyWord[]): StudyWord {
  const id =
    asPublicId('idn_', term.identityId) ??
    known.find(({ word }) => word === term.text)?.id ??
    TEXT_REFERENCE + term.text
  const { text: word, reading = word, meaning = '' } = term
  return known.find((each) => isSameWord(each.id, id)) ?? unstudied({ id, word, reading, meaning })
}

/** A word that was met in a clip, with the primary sense of its entry where that is known. */
export function wordOfEntry(
  word: Pick<StudyWord, 'id' | 'word' | 'reading'>,
  entry: WordLookupEntry | undefined,
): StudyWord {
  const { glosses = [], partsOfSpeech = [] } = entry?.definitions[0]?.senses[0] ?? {}
  return {
    ...unstudied({ ...word, meaning: joinGlosses(glosses) }),
    pos: partsOfSpeech.join(' · '),
  }
}
