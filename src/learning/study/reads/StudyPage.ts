import type { ProgressCount } from '../countProgress'
import type { StudyStatus, StudyWord } from './StudySnapshot'

export type StudyPageQuery = {
  /** `center`: in any book. `notebook`: saved. `review`: due. `dictionary`: every word. */
  kind?: 'center' | 'book' | 'notebook' | 'today' | 'review' | 'dictionary'
  bookId?: string | null
  /** Reads the words of `bookId`, also when that book isn't studied. */
  preview?: boolean
  /** Only the words of this book. */
  sourceId?: string
  dueOnly?: boolean
  status?: 'all' | StudyStatus
  day?: 'all' | 'study' | 'review'
  /**
   * Today's words: the new ones, then the reviewed. Saved words: the unmastered, then the mastered.
   */
  group?: 'first' | 'second'
  search?: string
}

/** Names a word, not an offset: the list may have changed by the time the next page is read. */
export type StudyAnchor = {
  word: string
  id: string
  direction?: 'before'
  /** The cursor of the online dictionary. `word` is then the form it was asked for, if not the query's. */
  remote?: string
}

export type StudyPage = {
  words: readonly StudyWord[]
  previous: StudyAnchor | null
  next: StudyAnchor | null
  /** Counts the words that match the whole query. */
  total: number
  /** Counts the whole list, before status, day, group and search have narrowed it. */
  progress: ProgressCount
  nextRefreshAt: number
}

/** The meta `study` of a query. It says which study changes concern the query. */
export type StudyQueryScope = {
  space: string
  /** The query of a list. */
  query?: StudyPageQuery
  /** The list is the online dictionary's. */
  remote?: boolean
  /** The words that a detail query shows: identities, or text references. */
  detailId?: string
  detailIds?: readonly string[]
}
