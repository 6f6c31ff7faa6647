/*
 * Tests how a lesson is decoded and how a run through it starts, counts as finished and is
 * validated. The cases spread one changed field over a sound lesson or a finished run, so a
 * refusal can be put down to that field.
 */
import { describe, expect, it } from 'vitest'
import {
  attemptFinished,
  courseFinished,
  startAttempt,
  validateFinishedAttempt,
} from './courseAttempt'
import { decodeCourseEnvelope } from './courseEnvelope'

const cards = [
  { id: 'a', revision: 3 },
  { id: 'b', revision: 1 },
]
const lesson = { id: 'l1', title: 'Greetings', revision: 2, cards }

describe('a lesson', () => {
  it('comes back with all its fields', () => {
    const value = { ...lesson, theme: 'sea', cards: [{ ...cards[0], extra: null }] }
    // toBe asks for the very same object, so unknown fields such as theme and extra survive.
    expect(decodeCourseEnvelope(value, 'l1')).toBe(value)
  })

  it.each([
    ['nothing', null],
    ['another lesson', { ...lesson, id: 'l2' }],
    ['no title', { ...lesson, title: '' }],
    ['revision 0', { ...lesson, revision: 0 }],
    ['half a revision', { ...lesson, revision: 1.5 }],
    ['no cards', { ...lesson, cards: [] }],
    ['an empty card', { ...lesson, cards: [null] }],
    ['a nameless card', { ...lesson, cards: [{ id: '', revision: 1 }] }],
    [
      'a card revision that numbers confuse',
      { ...lesson, cards: [{ id: 'a', revision: 2 ** 53 }] },
    ],
    ['one card twice', { ...lesson, cards: [cards[0], { ...cards[1], id: 'a' }] }],
  ])('is refused with %s', (_what, value) => {
    expect(() => decodeCourseEnvelope(value, 'l1')).toThrow('Invalid course resource envelope')
  })
})

describe('a run', () => {
  // The cards are completed in reverse to show that order does not matter.
  const finished = { ...startAttempt(lesson), currentCardId: null, completed: ['b', 'a'] }

  it('begins at the first card', () => {
    expect(startAttempt(lesson)).toEqual({
      revision: 2,
      cardRevisions: { a: 3, b: 1 },
      currentCardId: 'a',
      completed: [],
      studyMs: 0,
      results: [],
      answers: {},
    })
  })

  it('is finished when all cards are', () => {
    const half = { ...finished, completed: ['a'] }
    expect([courseFinished(lesson, finished), courseFinished(lesson, half)]).toEqual([true, false])
    expect([attemptFinished(finished), attemptFinished(half)]).toEqual([true, false])
    // With no card revisions there is nothing left to complete, so the run counts as finished.
    expect(attemptFinished({ ...half, cardRevisions: {} })).toBe(true)
  })

  // Both limits are inclusive: exactly one day of study and exactly 10,000 results pass. A
  // revision for a card outside the lesson is ignored.
  it.each([
    {},
    { studyMs: 86_400_000, results: Array(10_000).fill(true) },
    { cardRevisions: { a: 3, b: 1, old: 9 } },
  ])('is accepted with %o', (change) => {
    const attempt = { ...finished, ...change }
    expect(validateFinishedAttempt(lesson, attempt)).toBe(attempt)
  })

  // Some cases get past the simpler checks. The repeated "a" has the right length of 2 but only
  // one distinct id, and the string "ab" has length 2 and includes both ids, so only the array
  // check stops it. NaN fails because its comparisons are false.
  it.each([
    { revision: 1 },
    { currentCardId: 'b' },
    { currentCardId: undefined },
    { studyMs: 86_400_001 },
    { studyMs: -1 },
    { studyMs: NaN },
    { results: Array(10_001).fill(true) },
    { results: [1] },
    { answers: [] },
    { completed: ['a', 'a'] },
    { completed: ['a', 'b', 'c'] },
    { completed: 'ab' },
    { cardRevisions: { a: 3, b: 2 } },
    { cardRevisions: null },
  ])('is refused with %o', (change) => {
    const attempt = { ...finished, ...change }
    expect(() => validateFinishedAttempt(lesson, attempt)).toThrow('Invalid completed course run')
  })
})
