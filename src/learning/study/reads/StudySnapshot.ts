import type { DictionarySearchHit } from '@/dictionary/store/dictionaryContent'

export type StudyStatus = 'pending' | 'learned' | 'mastered'

export type StudyWord = {
  /** The word's identity, as a UUID. */
  id: string
  word: string
  reading: string
  meaning: string
  status: StudyStatus
  /** Mastered because the learner says so. */
  manual: boolean
  /** Mastered by the schedule. */
  automatic: boolean
  /** How the word was met today: "study" when it is new. */
  today: string | null
  reviewedToday: boolean
  reviewDueAt: string | null
  /** The UUIDs of the studied books that hold it, if any. */
  bookIds: readonly string[]
  saved: boolean
  /** Only the online dictionary gives these two. */
  pos?: string
  searchMatch?: DictionarySearchHit['match']
}

export type StudyBook = {
  /** A UUID. */
  id: string
  title: string
  artwork_url?: string | null
  personal?: boolean
  /** Whether it is part of what the learner studies. */
  selected?: boolean
}

/** The learner's words and books in one space, as the server has computed them. */
export type StudySnapshot = {
  /** Words are due when they are due by this time. */
  asOf: string
  /** From then on, what depends on the day is outdated. */
  nextRefreshAt: string
  /** By written form, then by id, both in the order of UTF-16 code units. */
  words: readonly StudyWord[]
  books: readonly StudyBook[]
  availableBooks: readonly StudyBook[]
  saves: readonly unknown[]
  masteredToday: number
}
