import type { ReactNode } from 'react'
import type { VocabularyWord } from '../rows/VocabularyRow'

export const VOCABULARY_STATUS_TABS = [
  { key: 'todo', label: '未学' },
  { key: 'learning', label: '学习中' },
  { key: 'known', label: '已掌握' },
] as const

export type WordStatus = (typeof VOCABULARY_STATUS_TABS)[number]['key']

/** The loaded part of a list of words. */
export type WordPage = {
  /** Null until some have been read. */
  words: readonly VocabularyWord[] | null
  error?: string | null
  hasPrevious?: boolean
  hasMore?: boolean
  loadingMore?: boolean
  /** The words are about to be replaced, and can't be used meanwhile. */
  updating?: boolean
  onRetry?: () => void
  onPrevious?: () => void
  onMore?: () => void
}

type WordAction = (word: VocabularyWord) => void

/** What the rows of all lists show and do. */
export type WordRows = {
  changedIds?: readonly string[]
  busyIds?: readonly string[]
  speakingId?: string | null
  loadingSpeechId?: string | null
  onWord: WordAction
  onPlay: WordAction
  onMastery?: WordAction
  onMoreWord?: WordAction
  onAddToCollection?: WordAction
}

/** Its own `WordPage` is the search's list, and the only list where there are no `pages`. */
export type LearningCenterHomeProps = WordPage &
  WordRows & {
    active?: boolean
    guest?: boolean
    onRequireAccount?: () => void
    tab: WordStatus
    onTab: (tab: WordStatus) => void
    pages?: readonly (WordPage & { key: WordStatus })[]
    /** Counts all the learner's words, whatever the filters. */
    counts: (Readonly<Record<WordStatus, number>> & { all?: number }) | null
    tabCounts?: Readonly<Partial<Record<WordStatus, number | null>>>
    headerWords?: readonly string[]
    onProgressHelp?: () => void
    /** The collections that are studied. Undefined until they have been read. */
    books: readonly { id: string; title: string }[] | undefined
    onManage: () => void
    filterLabels?: readonly string[]
    onFilters?: () => void
    globalSearch?: boolean
    /** Enters the search, and leaves it. */
    onSearch?: () => void
    query?: string
    onQuery?: (text: string) => void
    onSubmitSearch?: () => void
    searchTotal?: number
    searchHeader?: ReactNode
    hideSearchEmpty?: boolean
  }
