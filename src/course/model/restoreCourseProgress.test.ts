/*
 * Checks which stored runs survive, and how they merge with current progress. The catalog is empty
 * throughout, so the results rest on the stored data alone.
 */
import { expect, it } from 'vitest'
import { EMPTY_COURSE_PROGRESS } from './courseProgress'
import { EMPTY_COURSE_CATALOG } from './courseRelease'
import { restoreCourseProgress, retainCourseHistory } from './restoreCourseProgress'

const restore = (stored: unknown) => restoreCourseProgress(EMPTY_COURSE_CATALOG, stored)
const finished = {
  revision: 1,
  cardRevisions: { c: 1 },
  currentCardId: null,
  completed: ['c'],
  studyMs: 5,
  results: [true],
  answers: {},
}

it('keeps finished runs, and of them what is sound', () => {
  // `c` loses just its unknown field, while `d` goes entirely, because its order holds a number.
  const answers = {
    c: { submitted: true, optionId: 'a', extra: 1 },
    d: { submitted: true, order: [1] },
  }
  // The first run is repaired: -1 becomes 0 and the 1 leaves `results`. The other two are dropped
  // whole.
  const attempts = {
    spoilt: { ...finished, studyMs: -1, results: [true, 1], answers },
    unfinished: { ...finished, completed: [] },
    unnumbered: { ...finished, revision: 0 },
  }
  expect(restore({ attempts, completedLessons: ['a', 'b', 'a'], lastLessonId: 7 })).toEqual({
    attempts: {
      spoilt: { ...finished, studyMs: 0, answers: { c: { submitted: true, optionId: 'a' } } },
    },
    completedLessons: ['a', 'b'],
    lastLessonId: null,
  })
})

// A list with one member that isn't text is emptied, not filtered.
it.each([null, { completedLessons: ['a'] }, { attempts: {}, completedLessons: ['a', 1] }])(
  'finds no progress in %j',
  (stored) => {
    expect(restore(stored)).toEqual(EMPTY_COURSE_PROGRESS)
  },
)

it('lays the current progress over the stored one', () => {
  const stored = {
    attempts: { a: finished, b: finished },
    completedLessons: ['a', 'b'],
    lastLessonId: 'b',
  }
  const again = { ...finished, studyMs: 9 }
  const current = { attempts: { a: again }, completedLessons: ['c', 'a'], lastLessonId: null }
  // Stored lessons come first, so `a` keeps its place, and a null `lastLessonId` gives way to the
  // stored one.
  expect(retainCourseHistory(EMPTY_COURSE_CATALOG, stored, current)).toEqual({
    attempts: { a: again, b: finished },
    completedLessons: ['a', 'b', 'c'],
    lastLessonId: 'b',
  })
})
