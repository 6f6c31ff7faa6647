import type { Language, Level } from '../../content/Content.ts'
import { getWord } from '../../content/contentById.ts'
import { firstDays } from '../../content/firstDay.ts'
import { loadContent } from '../../content/loadContent.ts'
import type { Database } from '../../database.ts'
import type { ReplicaRows } from '../../sync/replicaRows.ts'
import type { Promises } from './promises.ts'
import type { Space } from './spaces.ts'
import type { WordProgress } from './wordProgress.ts'

/** The book that a learner studies until they choose. */
export const FIRST_LEVEL: Level = 'N5'

export type StudyBook = {
  id: string
  title: string
  personal: boolean
  selected: boolean
  /** In the order in which they are taught. */
  wordIds(): readonly string[]
}

/** The books that a space can study: the learner's own first, then the official ones by level. */
export function createStudyBooks(
  database: Database,
  rows: ReplicaRows,
  { promises, progress }: { promises: Promises; progress: WordProgress },
) {
  const members = database
    .prepare<[string, string], string>(
      `SELECT identity_id FROM personal_wordbook_members
       WHERE account_id = ? AND wordbook_id = ? ORDER BY created_at, identity_id`,
    )
    .pluck()

  function list({ accountId, id: spaceId }: Space, language: Language): StudyBook[] {
    const inSpace = { space_id: spaceId }
    const chosen = rows.list(accountId, 'space_active_wordbooks', inSpace)
    const official = loadContent().books.map(({ id, title, wordIds }) => ({
      id,
      title: title[language],
      personal: false,
      selected: chosen.some((row) => row.wordbook_id === id),
      wordIds: () => wordIds,
    }))
    const personal = rows
      .list(accountId, 'personal_wordbooks', inSpace)
      .sort((a, b) => String(a.created_at).localeCompare(String(b.created_at)))
      .map((row) => ({
        id: row.id,
        title: String(row.title ?? ''),
        personal: true,
        selected: row.selected_at !== null,
        wordIds: () => members.all(accountId, row.id),
      }))
    return [...personal, ...official]
  }

  /** Onboarding's words, of which most are in no book. Another choice of books takes their place. */
  function promisedWords(space: Space, selected: readonly StudyBook[]): string[] {
    const promised = promises.firstClips(space.accountId).map(({ wordId }) => wordId)
    const firstBook = loadContent().books.find(({ level }) => level === FIRST_LEVEL)
    // Those that were met are still to be reviewed, also after other answers on another device.
    const inBooks = new Set(loadContent().books.flatMap(({ wordIds }) => wordIds))
    const ever = Object.values(firstDays())
      .flatMap((day) => day.map(({ wordId }) => wordId))
      .filter((id) => promised.includes(id) || !inBooks.has(id))
    const states = progress.states(space, ever)
    const met = ever.filter((id) => states.get(id)?.card)
    return selected.every(({ id }) => id === firstBook?.id) ? [...promised, ...met] : met
  }

  /** Words that the learner wanted to begin with, from a book or from the dictionary. */
  function chosenWords({ accountId, id }: Space): string[] {
    const chosen = { space_id: id, progress_override: 'learned' }
    return rows
      .list(accountId, 'manual_mastery', chosen)
      .map((row) => String(row.identity_id))
      .filter((wordId) => getWord(wordId)?.clipIds.length)
  }

  return {
    list,
    /** What the learner chose, what onboarding has promised, and the selected books: each word once. */
    studiedWords(space: Space): string[] {
      const selected = list(space, space.language).filter((book) => book.selected)
      const words = selected.flatMap((book) => book.wordIds())
      return [...new Set([...chosenWords(space), ...promisedWords(space, selected), ...words])]
    },
  }
}
