import { ensureOfficialWordbooks } from '@/dictionary/store/officialWordbooks'
import { t } from '@/i18n/translator'
import { refreshContentCatalog } from '@/learning/content/contentCatalog'
import { queryGuard } from '@/lib/query/accountSession'
import { LISTED } from '@/lib/replica/rowBatches'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { recordBookSelection } from './commands/bookSelection'
import type { ProgressCount } from './countProgress'
import { readStudySnapshot } from './reads/studySnapshotSource'
import type { StudyBook } from './reads/StudySnapshot'
import { countBook } from './reads/studySummary'
import { loadPersonalBooks, loadSelectableBooks } from './selectableStudyBooks'
import { loadStudySpace } from './studySpace'

export type ListedBook = StudyBook & Partial<ProgressCount>

/** A change to one of these outdates a list of books. */
export const STUDY_TABLES = [
  'space_active_wordbooks',
  'learning_spaces',
  'account_preferences',
  'personal_wordbooks',
  'personal_wordbook_members',
] as const

/** The books that the learner can study. The server hears last of a new one or a new title. */
export async function listAvailableBooks(spaceId: string): Promise<StudyBook[]> {
  const { availableBooks } = await readStudySnapshot(spaceId)
  const own = await loadPersonalBooks(await loadStudySpace(spaceId))
  const titles = new Map(own.map(({ id, title }) => [id, title]))
  const known = new Set(availableBooks.map(({ id }) => id))
  return [
    ...availableBooks.map((book) => ({ ...book, title: titles.get(book.id) ?? book.title })),
    ...own.filter(({ id }) => !known.has(id)),
  ]
}

/**
 * The books that the learner can study, each with its progress, or with what the device knows of
 * it.
 */
export async function listStudyBooks(spaceId: string): Promise<ListedBook[]> {
  const guard = queryGuard()
  const [snapshot, books] = await Promise.all([
    readStudySnapshot(spaceId),
    listAvailableBooks(spaceId),
  ])
  const known = new Set(snapshot.availableBooks.map(({ id }) => id))
  return Promise.all(
    books.map(async (book) => {
      if (!known.has(book.id)) return countOnDevice(spaceId, book)
      if (book.selected) return countBook(book, snapshot)
      try {
        return countBook(book, await readStudySnapshot(spaceId, book.id))
      } catch {
        guard()
        return countOnDevice(spaceId, book)
      }
    }),
  )
}

async function countOnDevice(spaceId: string, book: StudyBook): Promise<ListedBook> {
  const total = await countStudySelection(spaceId, [book.id])
  return total > 0 || book.personal ? { ...book, total } : book
}

/** How many different words these books hold, as far as they are on the device. */
export async function countStudySelection(
  spaceId: string,
  ids: readonly string[],
): Promise<number> {
  const space = await loadStudySpace(spaceId)
  const { words } = await powerSyncDatabase.get<{ words: number }>(
    `SELECT count(DISTINCT replace(identity_id, '-', '')) AS words FROM (
       SELECT wordbook_id, identity_id FROM cache_study_members
       UNION ALL
       SELECT wordbook_id, identity_id FROM personal_wordbook_members WHERE space_id = ?)
     WHERE wordbook_id IN ${LISTED}`,
    [space.id, JSON.stringify(ids)],
  )
  return words
}

/** Whether the words of all these books are on the device. */
export async function areBooksOnDevice(ids: readonly string[]): Promise<boolean> {
  const missing = await powerSyncDatabase.getOptional(
    `SELECT value FROM json_each(?) WHERE value NOT IN (
       SELECT wordbook_id FROM cache_study_packages UNION SELECT id FROM personal_wordbooks)`,
    [JSON.stringify(ids)],
  )
  return !missing
}

/** Makes these the books that the learner studies. The official ones are installed first. */
export async function selectStudyBooks(spaceId: string, ids: readonly string[]): Promise<void> {
  const guard = queryGuard()
  const space = await loadStudySpace(spaceId)
  let books = await loadSelectableBooks(space)
  const isSelectable = (id: string) => books.some((book) => book.id === id)
  if (!ids.every(isSelectable)) {
    await refreshContentCatalog()
    books = await loadSelectableBooks(space)
  }
  const isRepeated = new Set(ids).size < ids.length
  if (ids.length === 0 || isRepeated || !ids.every(isSelectable)) {
    throw new Error(t('至少保留一本学习词书'))
  }

  const personal = books.filter((book) => book.personal).map(({ id }) => id)
  const official = ids.filter((id) => !personal.includes(id))
  await ensureOfficialWordbooks(official, space.support_language)
  if ((await countStudySelection(spaceId, ids)) === 0)
    throw new LocalizedError('请至少选择一个有词条的词集')
  guard()
  await recordBookSelection({ scopeId: space.id, ids, personal, at: new Date().toISOString() })
}
