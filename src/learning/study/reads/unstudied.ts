import type { StudyWord } from './StudySnapshot'

/** A word that the learner has never met. */
export const unstudied = (
  word: Pick<StudyWord, 'id' | 'word' | 'reading' | 'meaning'>,
): StudyWord => ({
  ...word,
  pos: '',
  status: 'pending',
  today: null,
  manual: false,
  automatic: false,
  reviewedToday: false,
  reviewDueAt: null,
  bookIds: [],
  saved: false,
})
