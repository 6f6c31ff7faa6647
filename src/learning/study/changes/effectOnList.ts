import { belongsToList, isInVocabulary, passesFilters, type WordTest } from '../reads/studyFilters'
import type { StudyPage, StudyPageQuery } from '../reads/StudyPage'
import type { StudyWord } from '../reads/StudySnapshot'
import { studyIdentity } from '../studyIdentity'

export type WordChanges = {
  /** In the form of `studyIdentity`. */
  ids: ReadonlySet<string>
  /** The changed words as they are now, as far as the snapshot has them. */
  words: readonly StudyWord[]
  /** Whether words were saved or removed. */
  ofSaves: boolean
}

/** Pages can be patched in place as long as no word leaves them, joins them, or may have moved. */
export function effectOnList(
  pages: readonly StudyPage[],
  query: StudyPageQuery,
  changes: WordChanges,
): 'none' | 'patch' | 'refresh' {
  const shown = pages.flatMap(({ words }) => words)
  const changed = shown.filter(({ id }) => changes.ids.has(studyIdentity(id)))
  const isConcerned =
    changed.length > 0 ||
    changes.words.some(mayCountIn(query)) ||
    (query.kind === 'notebook' && changes.ofSaves)
  if (!isConcerned) return 'none'

  const matching = changes.words
    .filter(belongsToList(query, Date.now()))
    .filter(passesFilters(query))
  const stays = (old: StudyWord) =>
    matching.some(({ id, word }) => id === old.id && word === old.word)
  const joins = (word: StudyWord) =>
    !changed.some(({ id }) => id === word.id) && isAmid(word, pages)
  return changed.every(stays) && !matching.some(joins) ? 'patch' : 'refresh'
}

/** Whether the word could bear on the list's totals, shown or not. */
function mayCountIn({ kind, bookId }: StudyPageQuery): WordTest {
  // A word that is no longer due, or no longer of today, has just left these lists.
  if (kind === 'today' || kind === 'review') return isInVocabulary
  return belongsToList({ kind, bookId }, Date.now())
}

function isAmid(word: StudyWord, pages: readonly StudyPage[]): boolean {
  const shown = pages.flatMap(({ words }) => words)
  const [first, last] = [shown[0], shown.at(-1)]
  if (!first || !last) return true
  const isOnEarlierPage = Boolean(pages[0]?.previous) && sortsBefore(word, first)
  const isOnLaterPage = Boolean(pages.at(-1)?.next) && sortsBefore(last, word)
  return !isOnEarlierPage && !isOnLaterPage
}

const sortsBefore = (left: StudyWord, right: StudyWord): boolean =>
  left.word === right.word ? left.id < right.id : left.word < right.word
