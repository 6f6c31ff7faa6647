import { translateKnown } from '@/i18n/translator'
import { personalMemberships } from '@/learning/study/commands/personalWordbooks'
import type { StudyBook } from '@/learning/study/reads/StudySnapshot'
import { STUDY_SNAPSHOT_KEY } from '@/learning/study/reads/studySnapshotSource'
import {
  areBooksOnDevice,
  countStudySelection,
  listAvailableBooks,
  listStudyBooks,
  STUDY_TABLES,
} from '@/learning/study/studyBooks'
import { replicaQuery } from '@/lib/query/reads'

/** Every collection that can be studied, with its progress. */
export function studyBooksQuery(spaceId: string) {
  const query = replicaQuery(
    ['study-books', spaceId],
    [
      ...STUDY_TABLES,
      'manual_mastery',
      'cache_wordbooks',
      'cache_study_members',
      'content_cache_entries',
    ],
    () => listStudyBooks(spaceId),
  )
  return withSnapshots(query)
}

/** Every collection that can be studied, for lists that need no progress: that costs a request each. */
export const collectionTitlesQuery = (spaceId: string) =>
  withSnapshots(
    replicaQuery(['study-collections', spaceId], STUDY_TABLES, () => listAvailableBooks(spaceId)),
  )

/** The tables change first. The counts are the server's, and come after the upload. */
const withSnapshots = <Query extends { meta: object }>(query: Query): Query => ({
  ...query,
  meta: { ...query.meta, webAccountSnapshotKind: STUDY_SNAPSHOT_KEY },
})

/** The ids of the learner's own collections that hold a word. */
export const studyMembershipsQuery = (spaceId: string, identityId: string) =>
  replicaQuery(['study-memberships', spaceId, identityId], ['personal_wordbook_members'], () =>
    personalMemberships(spaceId, identityId),
  )

/** How many different words these collections hold. Null while some of those aren't on the device. */
export function studySelectionCountQuery(spaceId: string, ids: readonly string[]) {
  const sorted = [...ids].sort()
  return replicaQuery(
    ['study-selection-count', spaceId, sorted],
    ['learning_spaces', 'cache_study_members', 'personal_wordbook_members'],
    async () => ((await areBooksOnDevice(sorted)) ? countStudySelection(spaceId, sorted) : null),
  )
}

/** A title that the learner typed stays as it is, even when it is one of our texts. */
export const withShownTitle = <Book extends StudyBook>(book: Book): Book =>
  book.personal ? book : { ...book, title: translateKnown(book.title) }
