import type { Language } from '../../content/Content.ts'
import { notFound } from '../../http/errors.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'
import type { Dictionary } from '../dictionary/dictionary.ts'
import type { Calendar } from '../learning/calendar.ts'
import type { Learning } from '../learning/learning.ts'
import type { Space } from '../learning/spaces.ts'
import type { StudyBook } from '../learning/studyBooks.ts'
import { nextReviewOf, UNMET, type WordState } from '../learning/wordProgress.ts'
import { masteredToday } from './growth.ts'

type Services = { learning: Learning; dictionary: Dictionary; rows: ReplicaRows }

/**
 * The words of the selected books, the saved ones and those that the learner has met or marked, or else
 * those of one book to look into.
 */
export function studySnapshot(
  space: Space,
  { language, bookId }: { language: Language; bookId?: string },
  { learning, dictionary, rows }: Services,
) {
  const available = learning.books.list(space, language)
  const books = available.filter((book) => (bookId ? book.id === bookId : book.selected))
  if (bookId && books.length === 0) throw notFound('No such wordbook.')

  const members = books.flatMap((book) => book.wordIds().map((wordId) => ({ wordId, book })))
  const booksOf = Map.groupBy(members, ({ wordId }) => wordId)
  const saves = rows.list(space.accountId, 'vocabulary_saves', { space_id: space.id })
  const saved = new Set(saves.map((row) => String(row.identity_id)))
  const states = learning.progress.states(space)
  const known = [...states].flatMap(([id, { status }]) => (status === 'pending' ? [] : id))
  const wordIds = new Set([...booksOf.keys(), ...(bookId ? [] : [...saved, ...known])])

  const words = dictionary.entries([...wordIds], language).map(({ id, word, reading, gloss }) => ({
    id,
    word,
    reading,
    meaning: gloss ?? '',
    ...progressOf(states.get(id) ?? UNMET, space.calendar),
    bookIds: booksOf.get(id)?.map(({ book }) => book.id) ?? [],
    saved: saved.has(id),
  }))

  return {
    nextRefreshAt: space.calendar.todayEnds,
    // Devices rely on this order to tell whether a word belongs among those that they have loaded.
    words: words.sort((a, b) => byCodeUnits(a.word, b.word) || byCodeUnits(a.id, b.id)),
    books: books.map(bookRecord),
    availableBooks: available.map(bookRecord),
    saves: saves.map((row) => ({
      id: row.id,
      identityId: row.identity_id,
      sourceClipId: row.source_clip_id,
      sourceTokenId: row.source_token_id,
      savedAt: row.saved_at,
    })),
    masteredToday: masteredToday(states, space),
  }
}

function progressOf(state: WordState, { isToday }: Calendar) {
  const { status, manual, automatic, card } = state
  return {
    status,
    manual,
    automatic,
    today: isToday(card?.introduced_at) ? 'study' : isToday(card?.last_met_at) ? 'review' : null,
    reviewedToday: isToday(card?.last_recall_at),
    reviewDueAt: nextReviewOf(state),
  }
}

const bookRecord = ({ id, title, personal, selected }: StudyBook) => ({
  id,
  title,
  personal,
  selected,
  artwork_url: null,
})

const byCodeUnits = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)
