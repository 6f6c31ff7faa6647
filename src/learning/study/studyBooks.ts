import { ensureOfficialWordbooks } from '@/dictionary/store/officialWordbooks'
import { t } from '@/i18n/translator'
import { queryGuard } from '@/lib/query/accountSession'
import { LISTED } from '@/lib/replica/rowBatches'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { recordBookSelection } from './commands/bookSelection'
import { readStudySnapshot } from './reads/studySnapshotSource'
import { countBook, type CountedBook } from './reads/studySummary'
import { loadSelectableBooks } from './selectableStudyBooks'
import { loadStudySpace } from './studySpace'

/** A change to one of these outdates a list of books. */
export const STUDY_TABLES = [
  'space_active_wordbooks',
  'learning_spaces',
  'account_preferences',
  'personal_wordbooks',
  'personal_wordbook_members',
] as const

/** The books that the learner can study, each with its progress. */
export async function listStudyBooks(spaceId: string): Promise<CountedBook[]> {
  const snapshot = await readStudySnapshot(spaceId)
  return Promise.all(
    snapshot.availableBooks.map(async (book) =>
      countBook(book, book.selected ? snapshot : await readStudySnapshot(spaceId, book.id)),
    ),
  )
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

/** Makes these the books that the learner studies. The official ones are installed first. */
export async function selectStudyBooks(spaceId: string, ids: readonly string[]): Promise<void> {
  const guard = queryGuard()
  const space = await loadStudySpace(spaceId)
  const books = await loadSelectableBooks(space)
  const chosen = books.filter(({ id }) => ids.includes(id))
  if (ids.length === 0 || chosen.length !== ids.length) throw new Error(t('至少保留一本学习词书'))

  const personal = books.filter((book) => book.personal).map(({ id }) => id)
  const official = ids.filter((id) => !personal.includes(id))
  await ensureOfficialWordbooks(official, space.support_language)
  if ((await countStudySelection(spaceId, ids)) === 0)
    throw new Error(t('请至少选择一个有词条的词集'))
  guard()
  await recordBookSelection({ scopeId: space.id, ids, personal, at: new Date().toISOString() })
}
