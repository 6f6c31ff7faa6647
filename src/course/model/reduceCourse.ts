/*
 * Works out the next state of a run from the present one and a learner's action, and never changes
 * its inputs in place. An action is tried first as a movement between cards, then as the reveal of
 * a flashcard, then as work on an exercise. One that fits nowhere gives back the very same attempt
 * object, so callers can tell by identity that nothing happened. The exported checks for
 * continuing and submitting rest on the same conditions as the reducer, and so agree with it.
 */
import { answerComplete, cardCorrect } from './capabilityAdapters'
import { cardVideo, isExercise } from './cardContent'
import type { CourseCard, ExerciseActivity } from './CourseCard'
import type { CourseAnswer, CourseAttempt } from './courseAttempt'
import type { CourseEnvelope } from './courseEnvelope'

/** What a learner does with the card in view. */
export type CourseAction = CardAction & { cardId: string }
export type CardAction =
  | { type: 'continue' | 'skip' | 'reveal' | 'retry-answer' | 'trace-complete' | 'submit' }
  | { type: 'choose'; optionId: string }
  /** The empty value takes out what fills the gap. */
  | { type: 'fill'; slotId: string; value: string }
  | { type: 'toggle-token'; tokenId: string }

/** The run after an action. One that isn't possible now changes nothing. */
export function reduceCourse(
  envelope: CourseEnvelope,
  attempt: CourseAttempt,
  action: CourseAction,
): CourseAttempt {
  const card = currentCard(envelope, attempt)
  // The action names its card, so a late tap meant for a card already left is dropped.
  if (!card || action.cardId !== card.id) return attempt
  // The stored answer is spread last and wins; a card without one starts as `{ submitted: false
  // }`.
  const answer: CourseAnswer = { submitted: false, ...attempt.answers[card.id] }
  const isCompleted = attempt.completed.includes(card.id)

  // Handled before the test for completion, because a completed card in view can still be left,
  // though nothing else can be done on it.
  if (action.type === 'continue') {
    return mayContinue(card, attempt) ? moveOn(envelope, attempt, card) : attempt
  }
  if (isCompleted) return attempt
  if (action.type === 'skip') {
    return cardVideo(card) ? moveOn(envelope, attempt, card) : attempt
  }

  const { activity } = card
  if (activity?.kind === 'flashcard' && action.type === 'reveal') {
    return withAnswer(attempt, card, { ...answer, revealed: true })
  }
  if (!activity || !isExercise(activity)) return attempt
  if (answer.submitted) {
    // Only a plain `false` opens a retry. The retry removes the whole answer but no grade, so a
    // wrong try followed by a right one leaves `false, true` in `results`.
    const mayRetry = activity.completion === 'correct' && cardCorrect(card, answer) === false
    return action.type === 'retry-answer' && mayRetry ? withoutAnswer(attempt, card) : attempt
  }
  if (action.type === 'trace-complete') {
    if (activity.kind !== 'write') return attempt
    // Tracing has no separate submit: the answer is replaced, submitted and graded as right in one
    // step.
    return withGrade(withAnswer(attempt, card, { traced: true, submitted: true }), true)
  }
  if (action.type === 'submit') {
    if (!canSubmitCourse(envelope, attempt)) return attempt
    const submitted = withAnswer(attempt, card, { ...answer, submitted: true })
    return withGrade(submitted, cardCorrect(card, answer) === true)
  }
  const change = answerChange(activity, answer, action)
  return change ? withAnswer(attempt, card, { ...answer, ...change }) : attempt
}

export function canContinueCourse(envelope: CourseEnvelope, attempt: CourseAttempt): boolean {
  const card = currentCard(envelope, attempt)
  return card !== undefined && mayContinue(card, attempt)
}

export function canSubmitCourse(envelope: CourseEnvelope, attempt: CourseAttempt): boolean {
  const card = currentCard(envelope, attempt)
  if (!card?.activity || !isExercise(card.activity)) return false
  const answer = attempt.answers[card.id]
  return !attempt.completed.includes(card.id) && !answer?.submitted && answerComplete(card, answer)
}

/** Where the run is. After the last card, it is where the next one would be. */
export function courseIndex({ cards }: CourseEnvelope, { currentCardId }: CourseAttempt): number {
  // An id that the envelope lacks gives -1. Both -1 and `cards.length` lie outside the list, so
  // `currentCard` finds nothing and the reducer ignores the action.
  return currentCardId === null ? cards.length : cards.findIndex(({ id }) => id === currentCardId)
}

function currentCard(envelope: CourseEnvelope, attempt: CourseAttempt): CourseCard | undefined {
  return envelope.cards[courseIndex(envelope, attempt)]
}

/**
 * The order matters: completed cards and cards without an activity pass at once, other activities
 * need a complete answer, and exercises must also be submitted and, where completion is 'correct',
 * be right.
 */
function mayContinue(card: CourseCard, { completed, answers }: CourseAttempt): boolean {
  const { activity } = card
  const answer = answers[card.id]
  if (completed.includes(card.id) || !activity) return true
  if (!answerComplete(card, answer)) return false
  if (!isExercise(activity)) return true
  const isGoodEnough = activity.completion !== 'correct' || cardCorrect(card, answer) === true
  return answer?.submitted === true && isGoodEnough
}

function moveOn(
  envelope: CourseEnvelope,
  attempt: CourseAttempt,
  { id }: CourseCard,
): CourseAttempt {
  // On the last of three cards the index is 2 and `cards[3]` is undefined, so `currentCardId`
  // becomes null. The set keeps an id once when a completed card is passed again.
  const next = envelope.cards[courseIndex(envelope, attempt) + 1]
  const completed = [...new Set([...attempt.completed, id])]
  return { ...attempt, completed, currentCardId: next?.id ?? null }
}

/**
 * Gives only the fields that change, for the caller to lay over the answer, or undefined when the
 * action doesn't suit the activity or names an unknown id.
 */
function answerChange(
  activity: ExerciseActivity,
  { values = {}, order = [] }: CourseAnswer,
  action: CourseAction,
): Partial<CourseAnswer> | undefined {
  if (action.type === 'choose' && activity.kind === 'choice') {
    const { optionId } = action
    return activity.options.some(({ id }) => id === optionId) ? { optionId } : undefined
  }
  if (action.type === 'toggle-token' && activity.kind === 'wordOrder') {
    const { tokenId } = action
    if (!activity.tokens.some(({ id }) => id === tokenId)) return undefined
    // A shorter list means the token was there and is now out. With `[a, b]`, toggling `a` gives
    // `[b]`, and toggling it again gives `[b, a]`.
    const others = order.filter((id) => id !== tokenId)
    return { order: others.length < order.length ? others : [...order, tokenId] }
  }
  if (action.type !== 'fill') return undefined
  const { slotId, value } = action
  const { [slotId]: _replaced, ...others } = values
  if (activity.kind === 'gapSelect') {
    const gap = activity.gaps.find(({ id }) => id === slotId)
    const isOffered = gap?.options.some(({ id }) => id === value)
    return isOffered ? { values: { ...others, [slotId]: value } } : undefined
  }
  if (activity.kind !== 'tapComplete' || !activity.gaps.some(({ id }) => id === slotId)) {
    return undefined
  }
  if (value === '') return { values: others }
  // A token fills one gap at a time. As `others` leaves out this slot, putting a token back into
  // its own gap is allowed, while one that sits in another gap is refused.
  const isFree =
    activity.tokens.some(({ id }) => id === value) && !Object.values(others).includes(value)
  return isFree ? { values: { ...others, [slotId]: value } } : undefined
}

function withAnswer(attempt: CourseAttempt, { id }: CourseCard, answer: CourseAnswer) {
  return { ...attempt, answers: { ...attempt.answers, [id]: answer } }
}

function withoutAnswer(attempt: CourseAttempt, { id }: CourseCard): CourseAttempt {
  const { [id]: _removed, ...answers } = attempt.answers
  return { ...attempt, answers }
}

function withGrade(attempt: CourseAttempt, isCorrect: boolean): CourseAttempt {
  return { ...attempt, results: [...attempt.results, isCorrect] }
}
