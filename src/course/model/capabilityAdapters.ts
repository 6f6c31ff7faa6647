/*
 * Holds, for each kind of activity, how an answer is judged complete, judged right and written out
 * as text. The exported functions take a card, pick the adapter by the activity's kind and deal
 * with a card without activity themselves. `cardCorrect` asks for completeness before correctness,
 * and some adapters depend on that order.
 */
import { blockText, isExercise } from './cardContent'
import { areDistinct } from './cardRule'
import type { CourseActivity, CourseCard, CourseChoice, SentencePart } from './CourseCard'
import type { CourseAnswer } from './courseAttempt'

type Adapter<Activity> = {
  complete(activity: Activity, answer: CourseAnswer | undefined): boolean
  /** Undefined for an activity that isn't graded. */
  correct(activity: Activity, answer: CourseAnswer | undefined): boolean | undefined
  answerText(activity: Activity): string
}

/**
 * One adapter is required per kind, so a kind added to CourseActivity doesn't compile until it has
 * an entry here.
 */
type Adapters = {
  [Kind in CourseActivity['kind']]: Adapter<Extract<CourseActivity, { kind: Kind }>>
}

/** What it takes to answer each kind of activity. */
export const capabilityAdapters: Adapters = {
  teaching: {
    complete: () => true,
    correct: () => undefined,
    answerText: () => '',
  },
  flashcard: {
    complete: (_activity, answer) => answer?.revealed === true,
    correct: () => undefined,
    answerText: () => '',
  },
  choice: {
    complete: ({ options }, answer) => hasId(options, answer?.optionId),
    correct: ({ correctOptionId }, answer) => answer?.optionId === correctOptionId,
    answerText: correctOptionText,
  },
  gapSelect: {
    // Without the check for undefined, an activity with no gaps would count as complete before any
    // answer.
    complete: ({ gaps }, answer) =>
      answer !== undefined && gaps.every(({ id, options }) => hasId(options, answer.values?.[id])),
    correct: ({ gaps }, answer) =>
      gaps.every(({ id, correctOptionId }) => answer?.values?.[id] === correctOptionId),
    answerText: ({ sentence, gaps }) =>
      filledSentence(sentence, (slotId) => {
        const gap = gaps.find(({ id }) => id === slotId)
        return gap && correctOptionText(gap)
      }),
  },
  tapComplete: {
    complete: ({ gaps, tokens }, answer) => {
      // One token can't fill two gaps: if both hold token 1, each is known but the list isn't
      // distinct, so the answer is incomplete.
      const chosen = gaps.map(({ id }) => answer?.values?.[id])
      return chosen.every((id) => hasId(tokens, id)) && areDistinct(chosen)
    },
    // Two tokens may read the same, and then either will do.
    correct: ({ gaps, tokens }, answer) =>
      gaps.every(({ id, correctTokenId }) => {
        const chosen = tokens.find((token) => token.id === answer?.values?.[id])
        const correct = tokens.find((token) => token.id === correctTokenId)
        // If neither token were found, undefined would equal undefined and count as right.
        // `cardCorrect` prevents this, since a complete answer has a known token in every gap.
        return chosen?.text === correct?.text && chosen?.reading === correct?.reading
      }),
    answerText: ({ sentence, gaps, tokens }) =>
      filledSentence(sentence, (slotId) => {
        const gap = gaps.find(({ id }) => id === slotId)
        return tokens.find(({ id }) => id === gap?.correctTokenId)?.text
      }),
  },
  wordOrder: {
    complete: ({ tokens }, answer) => {
      const order = answer?.order ?? []
      // The order may leave tokens out, so having placed some is enough to be complete, but no
      // token can be used twice.
      return order.length > 0 && areDistinct(order) && order.every((id) => hasId(tokens, id))
    },
    // One accepted order has to match in full. The lengths are compared because 1, 2 would
    // otherwise also accept the answer 1, 2, 3. Without accepted orders nothing is right.
    correct: ({ acceptedOrders = [] }, answer) =>
      acceptedOrders.some(
        (accepted) =>
          accepted.length === answer?.order?.length &&
          accepted.every((id, index) => id === answer.order?.[index]),
      ),
    answerText: ({ acceptedOrders, tokens, prefix = '', suffix = '' }) => {
      // The first accepted order is the one shown. If there is none, the text is just prefix and
      // suffix.
      const texts = (acceptedOrders?.[0] ?? []).map((id) => tokens.find((each) => each.id === id))
      return prefix + texts.map((token) => token?.text ?? '').join('') + suffix
    },
  },
  write: {
    complete: (_activity, answer) => answer?.traced === true,
    // Tracing is the whole test, so a write answer that is complete is also right.
    correct: (_activity, answer) => answer?.traced === true,
    answerText: ({ target }) => target,
  },
}

export function answerComplete({ activity }: CourseCard, answer?: CourseAnswer): boolean {
  return !activity || adapterOf(activity).complete(activity, answer)
}

/** Undefined for an activity that isn't graded. An incomplete answer is wrong. */
export function cardCorrect(card: CourseCard, answer?: CourseAnswer): boolean | undefined {
  const { activity } = card
  if (!activity || !isExercise(activity)) return undefined
  return answerComplete(card, answer) && adapterOf(activity).correct(activity, answer)
}

export function correctAnswerText({ activity }: CourseCard): string {
  return activity ? adapterOf(activity).answerText(activity) : ''
}

/**
 * The compiler can't tie the looked-up adapter to the activity's own type, hence the cast. Pass
 * the adapter the same activity it was picked for.
 */
function adapterOf({ kind }: CourseActivity): Adapter<CourseActivity> {
  return capabilityAdapters[kind] as Adapter<CourseActivity>
}

function correctOptionText({ options, correctOptionId }: CourseChoice): string {
  return blockText(options.find(({ id }) => id === correctOptionId)?.content ?? [])
}

function filledSentence(
  sentence: readonly SentencePart[],
  textOf: (slotId: string) => string | undefined,
): string {
  // A slot whose text can't be found adds nothing, and the words around it close up.
  return sentence
    .map((part) => (part.slotId === undefined ? part.text : (textOf(part.slotId) ?? '')))
    .join('')
}

function hasId(items: readonly { id: string }[], id: string | undefined): boolean {
  return items.some((item) => item.id === id)
}
