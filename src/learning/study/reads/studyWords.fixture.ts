import type { StudySnapshot, StudyWord } from './StudySnapshot'

export const SAMPLE_BOOK = 'aaaaaaaa-0000-4000-8000-000000000000'

/** Words sort as their numbers do. */
export function numberedWord(number: number, fields: Partial<StudyWord> = {}): StudyWord {
  const digits = String(number).padStart(12, '0')
  return {
    id: `00000000-0000-4000-8000-${digits}`,
    word: `語${digits}`,
    reading: 'ご',
    meaning: 'word',
    status: 'pending',
    manual: false,
    automatic: false,
    today: null,
    reviewedToday: false,
    reviewDueAt: null,
    bookIds: [SAMPLE_BOOK],
    saved: false,
    ...fields,
  }
}

export function snapshotOf(words: readonly StudyWord[]): StudySnapshot {
  const books = [{ id: SAMPLE_BOOK, title: 'Book' }]
  const times = { asOf: '2026-05-02T12:00:00.000Z', nextRefreshAt: '2026-05-03T04:00:00.000Z' }
  return { ...times, words, books, availableBooks: books, saves: [], masteredToday: 0 }
}
