/*
 * Builds the tests that decide which words a study list shows. belongsToList picks the list itself
 * and passesFilters what the learner has narrowed it to; they are separate because progress is
 * counted between the two. Both prepare what depends on the query once and return a function that
 * runs for each word. The search texts are kept per word object, so they last as long as the
 * snapshot's words do.
 */
import { DICTIONARY_MAX_QUERY_UTF16 } from '@/dictionary/text/dictionarySearch'
import { normalizeDictionaryText } from '@/dictionary/text/dictionaryText'
import { inJapaneseForms } from '@/dictionary/text/japaneseForms'
import { rowUuid } from '@/lib/ids/publicIds'
import type { StudyPageQuery } from './StudyPage'
import type { StudyWord } from './StudySnapshot'

export type WordTest = (word: StudyWord) => boolean

export const isInABook: WordTest = ({ bookIds }) => bookIds.length > 0
/** The snapshot also tells of words that were only met or marked. */
export const isInVocabulary: WordTest = (word) => isInABook(word) || word.saved
export const wasMetToday: WordTest = ({ today, reviewedToday }) => Boolean(today) || reviewedToday

/**
 * The time itself still counts as due. A date that can't be parsed gives NaN, which compares as
 * false, so the word isn't due.
 */
export const isDueBy =
  (time: number): WordTest =>
  ({ reviewDueAt }) =>
    reviewDueAt !== null && Date.parse(reviewDueAt) <= time

export function isInBook(bookId: string | null | undefined): WordTest {
  // Words hold UUIDs, so a public id is converted first; an id that can't be converted is compared
  // as it stands. Without an id, no word matches.
  const book = bookId && (rowUuid(bookId) ?? bookId)
  return ({ bookIds }) => Boolean(book && bookIds.includes(book))
}

/** Which words a list is about. Its progress is counted over these. */
export function belongsToList(query: StudyPageQuery, asOf: number): WordTest {
  const { kind = 'center', bookId, sourceId, dueOnly } = query
  const isDue = isDueBy(asOf)
  const ofKind: Record<typeof kind, WordTest> = {
    book: isInBook(bookId),
    center: isInABook,
    notebook: ({ saved }) => saved,
    today: (word) => isInVocabulary(word) && wasMetToday(word),
    review: (word) => isInABook(word) && isDue(word),
    dictionary: () => true,
  }
  const isInSource = isInBook(sourceId)
  // An absent sourceId has to be asked for separately, because isInBook would then refuse each
  // word.
  return (word) =>
    ofKind[kind](word) && (!sourceId || isInSource(word)) && (!dueOnly || isDue(word))
}

/** What the learner has narrowed a list to. */
export function passesFilters(query: StudyPageQuery): WordTest {
  const { kind, group, status = 'all' } = query
  const dayOfGroup = group === 'first' ? 'study' : 'review'
  // For today's words the group replaces the query's day: "first" means "study" and "second" means
  // "review".
  const day = kind === 'today' && group ? dayOfGroup : query.day
  const isFound = matchesSearch(query.search ?? '')
  return (word) =>
    (status === 'all' || word.status === status) &&
    (day !== 'review' || word.reviewedToday) &&
    (day !== 'study' || word.today === 'study') &&
    (kind !== 'notebook' || !group || (group === 'second') === (word.status === 'mastered')) &&
    isFound(word)
}

// Normalising thousands of words takes longer than a key press may, so it is done once for each.
const searchTexts = new WeakMap<StudyWord, readonly string[]>()

function matchesSearch(search: string): WordTest {
  const key = normalizeDictionaryText(search)
  if (!key) return () => true
  // The length is measured after normalising, and a search that is too long finds nothing instead
  // of being cut.
  if (key.length > DICTIONARY_MAX_QUERY_UTF16) return () => false
  // The key is tried in both forms, so that "經濟" also finds a meaning written "経済".
  const inJapanese = inJapaneseForms(key)
  return (word) => textsOf(word).some((text) => text.includes(key) || text.includes(inJapanese))
}

function textsOf(word: StudyWord): readonly string[] {
  const known = searchTexts.get(word)
  if (known) return known
  const texts = [word.word, word.reading, word.meaning].map((text) =>
    normalizeDictionaryText(text ?? ''),
  )
  // Keyed by the object, not its id: a word changed in place would keep its old texts, while a
  // copy, such as withClaims makes, gets new ones.
  searchTexts.set(word, texts)
  return texts
}
