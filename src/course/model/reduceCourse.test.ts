/*
 * Drives reduceCourse through whole runs of actions and looks at the attempt that results: which
 * cards are completed, which one is current, what the answer holds and how it was graded. Each run
 * uses a lesson of two cards and aims its steps at the first, so leaving that card shows as a move
 * to the second. Actions that do not apply are expected to change nothing rather than to throw,
 * which is why many cases mix valid and invalid steps.
 */
import { describe, expect, it } from 'vitest'
import { card, exercises, usage, video, videoBlock } from './cards.fixture'
import { startAttempt, type CourseAnswer, type CourseAttempt } from './courseAttempt'
import type { CourseActivity, CourseMaterial } from './CourseCard'
import {
  canContinueCourse,
  canSubmitCourse,
  courseIndex,
  reduceCourse,
  type CardAction,
} from './reduceCourse'

const { choice, gapSelect, tapComplete, wordOrder, write } = exercises
/**
 * The same exercise, but a wrong answer does not let the learner go on.
 */
const strictChoice: CourseActivity = { ...choice, completion: 'correct' }
const flashcard: CourseActivity = { kind: 'flashcard', prompt: [], answer: [] }

/** A run through a card and one after it. */
function run(activity: CourseActivity, steps: CardAction[], materials: CourseMaterial[] = []) {
  // The card under test comes first; the taught card after it gives the learner somewhere to
  // arrive.
  const cards = [card(activity, materials, 'first'), card(usage(), [], 'last')]
  const lesson = { id: 'l', title: 'T', revision: 1, cards }
  // Puts the first card's id on each step, so the cases can leave it out.
  const take = (attempt: CourseAttempt, step: CardAction) =>
    reduceCourse(lesson, attempt, { ...step, cardId: 'first' })
  const attempt = steps.reduce(take, startAttempt(lesson))
  return { lesson, attempt, answer: attempt.answers.first }
}

/**
 * Short forms for the actions, so that a case reads as a list of steps.
 */
const choose = (optionId: string): CardAction => ({ type: 'choose', optionId })
const fill = (slotId: string, value: string): CardAction => ({ type: 'fill', slotId, value })
const toggle = (tokenId: string): CardAction => ({ type: 'toggle-token', tokenId })
const submit: CardAction = { type: 'submit' }
const goOn: CardAction = { type: 'continue' }

// Each run ends with the step that should leave the card. The plain choice may be left after the
// wrong option b; the strict one needs a retry and then a.
it.each<[string, CourseActivity, CardAction[], CourseMaterial[]?]>([
  ['is taught', usage(), [goOn]],
  ['was turned', flashcard, [{ type: 'reveal' }, goOn]],
  ['was answered, even wrongly', choice, [choose('b'), submit, goOn]],
  ['was answered rightly', strictChoice, [choose('a'), submit, goOn]],
  [
    'was answered again',
    strictChoice,
    [choose('b'), submit, { type: 'retry-answer' }, choose('a'), submit, goOn],
  ],
  ['was drawn', write, [{ type: 'trace-complete' }, goOn]],
  [
    'has a video that is skipped',
    { ...choice, prompt: [videoBlock(['v'])] },
    [{ type: 'skip' }],
    [video('v')],
  ],
])('leaves a card that %s', (_what, activity, steps, materials) => {
  const { lesson, attempt } = run(activity, steps, materials)
  expect([attempt.completed, attempt.currentCardId]).toEqual([['first'], 'last'])
  // The index counts from 0, so 1 is the second card.
  expect(courseIndex(lesson, attempt)).toBe(1)

  // After the last card no card is current and the index equals the number of cards, 2. Going on
  // once more returns the same object, so a repeated action makes no new state.
  const finished = reduceCourse(lesson, attempt, { type: 'continue', cardId: 'last' })
  expect([finished.currentCardId, courseIndex(lesson, finished)]).toEqual([null, 2])
  expect(reduceCourse(lesson, finished, { type: 'continue', cardId: 'last' })).toBe(finished)
})

// Here the final step must have no effect. Choosing without submitting is not enough, and
// submitting without an answer does not count either.
it.each<[string, CourseActivity, CardAction[]]>([
  ['has no answer', choice, [submit, goOn]],
  ['has an answer that was not submitted', choice, [choose('a'), goOn]],
  ['has to be answered rightly', strictChoice, [choose('b'), submit, goOn]],
  ['was not turned', flashcard, [goOn]],
  ['was not drawn', write, [submit, goOn]],
  ['has no video to skip', choice, [{ type: 'skip' }]],
])('stays at a card that %s', (_what, activity, steps) => {
  const { lesson, attempt } = run(activity, steps)
  expect([attempt.completed, attempt.currentCardId]).toEqual([[], 'first'])
  expect(canContinueCourse(lesson, attempt)).toBe(false)
})

describe('an answer', () => {
  // Steps that name an unknown option, gap or token leave the earlier answer in place. Token 1
  // already sits in gap g, so it is not put into h, while token 3 is. Toggling 2, 1 and 2 again
  // leaves only 1 in the order, and an empty value clears a gap.
  it.each<[string, CourseActivity, CardAction[], Partial<CourseAnswer> | undefined]>([
    ['an option that is offered', choice, [choose('a'), choose('x')], { optionId: 'a' }],
    [
      'options in gaps',
      gapSelect,
      [fill('g', 'b'), fill('g', 'x'), fill('x', 'a')],
      { values: { g: 'b' } },
    ],
    [
      'each token in one gap',
      tapComplete,
      [fill('g', '1'), fill('h', '1'), fill('h', '3')],
      { values: { g: '1', h: '3' } },
    ],
    ['a token taken out again', tapComplete, [fill('g', '1'), fill('g', '')], { values: {} }],
    [
      'tokens in order',
      wordOrder,
      [toggle('2'), toggle('1'), toggle('2'), toggle('x')],
      { order: ['1'] },
    ],
    ['nothing that belongs to another kind', choice, [toggle('1'), fill('g', 'a')], undefined],
    [
      'nothing once submitted',
      choice,
      [choose('a'), submit, choose('b')],
      { optionId: 'a', submitted: true },
    ],
  ])('holds %s', (_what, activity, steps, expected) => {
    // Stored answers without `submitted` are dropped when progress is restored.
    expect(run(activity, steps).answer).toEqual(expected && { submitted: false, ...expected })
  })

  // Tokens 1 and 2 read alike, so they count as right in either gap; grading looks at what they
  // say, not at their ids. An extra token makes a word order wrong, though it can still be
  // submitted.
  it.each<[string, CourseActivity, CardAction[], boolean]>([
    ['the right option', choice, [choose('a')], true],
    ['another option', choice, [choose('b')], false],
    ['the right option in each gap', gapSelect, [fill('g', 'b')], true],
    [
      'tokens that read alike, the other way round',
      tapComplete,
      [fill('g', '2'), fill('h', '1')],
      true,
    ],
    ['another token', tapComplete, [fill('g', '1'), fill('h', '3')], false],
    ['an accepted order', wordOrder, [toggle('1'), toggle('2')], true],
    ['too many tokens', wordOrder, [toggle('1'), toggle('2'), toggle('3')], false],
  ])('with %s is graded', (_what, activity, steps, isCorrect) => {
    const { lesson, attempt } = run(activity, steps)
    expect(canSubmitCourse(lesson, attempt)).toBe(true)
    // The second submit must not add another result, so the list holds exactly one.
    expect(run(activity, [...steps, submit, submit]).attempt.results).toEqual([isCorrect])
  })

  // Gap h is still open here, and one filled gap of two cannot be submitted.
  it('is not complete while a gap is empty', () => {
    const { lesson, attempt } = run(tapComplete, [fill('g', '1')])
    expect(canSubmitCourse(lesson, attempt)).toBe(false)
  })
})

// The card named is in the lesson but is not the current one. The same attempt object comes back,
// so a late action from another card cannot move the learner.
it('ignores what is meant for another card', () => {
  const { lesson, attempt } = run(usage(), [])
  expect(reduceCourse(lesson, attempt, { type: 'continue', cardId: 'last' })).toBe(attempt)
})
