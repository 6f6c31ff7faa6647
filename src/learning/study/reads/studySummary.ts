import type { QueryClient } from '@tanstack/react-query'
import { PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { nextDayAsked } from '@/learning/progress/learningDay'
import { learningOperationContracts } from '@/lib/operationContracts'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { createQueryRead, type ReadContract } from '@/lib/query/reads'
import { countProgress, type ProgressCount } from '../countProgress'
import { isDueBy, isInABook, isInBook, isInVocabulary, wasMetToday } from './studyFilters'
import type { StudyBook, StudySnapshot } from './StudySnapshot'
import { STUDY_STALE_MS, studyKey, studyMeta, studySnapshotSource } from './studySnapshotSource'

export type CountedBook = StudyBook & ProgressCount

/** Times are in milliseconds since the epoch. */
export type StudySummary = {
  asOf: number
  nextRefreshAt: number
  books: readonly CountedBook[]
  /** Counts the words that are in a book. */
  space: ProgressCount
  masteredToday: number
  dueCount: number
  todayCount: number
  notebookCount: number
  /** Counts all words, also those that are only saved. */
  center: { known: number; learning: number }
}

export function studySummaryQuery(client: QueryClient, spaceId: string) {
  const snapshot = studySnapshotSource(spaceId)
  return {
    queryKey: studyKey(PROGRESS_READS.studySummary, spaceId),
    staleTime: STUDY_STALE_MS,
    meta: {
      ...studyMeta({ space: spaceId }, snapshot),
      refreshAt: nextDayAsked,
    },
    queryFn: async ({ signal }: { signal: AbortSignal }) =>
      summarize(await snapshot.read(client, signal)),
  }
}

export function studySummaryRead(spaceId: string): ReadContract<StudySummary> {
  return createQueryRead({
    ...studySummaryQuery(getSessionQueryClient(), spaceId),
    resourcePolicy: learningOperationContracts.getStudySnapshot.scenarios.view.fields.read,
  })
}

export function countBook(book: StudyBook, { words }: StudySnapshot): CountedBook {
  return { ...book, ...countProgress(words.filter(isInBook(book.id))) }
}

function summarize(snapshot: StudySnapshot): StudySummary {
  const words = snapshot.words.filter(isInVocabulary)
  const asOf = Date.parse(snapshot.asOf)
  const inBooks = words.filter(isInABook)
  const { mastered: known, learning } = countProgress(words)
  return {
    asOf,
    nextRefreshAt: Date.parse(snapshot.nextRefreshAt),
    books: snapshot.books.map((book) => countBook(book, snapshot)),
    space: countProgress(inBooks),
    masteredToday: snapshot.masteredToday,
    dueCount: inBooks.filter(isDueBy(asOf)).length,
    todayCount: words.filter(wasMetToday).length,
    notebookCount: words.filter(({ saved }) => saved).length,
    center: { known, learning },
  }
}
