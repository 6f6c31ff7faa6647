import type { CardRow, FeedState } from './feedState'
import type { LearningEvent } from './learningEvents'
import type { ListeningEntry } from './studyTime'
import { withLearningEvents } from './withLearningEvents'

/** What an event has changed. Each field is missing where the server doesn't tell. */
export type EventAnswer = {
  card?: CardRow
  /** An item of a recall page, if the word can be asked now. */
  question?: unknown
  /** The moment of study with which the event's day belongs to the streak. */
  streak?: string | null
  /** The event's day, with all that was listened to on it. */
  listening?: ListeningEntry
  listeningTotalMs?: number
}

/** What changes in a feed state that may hold the event already, or later ones. */
export function withEventAnswer(
  state: FeedState,
  event: LearningEvent,
  { card, streak, listening, listeningTotalMs = 0 }: EventAnswer,
): Partial<FeedState> {
  return {
    ...(event.identityId && withLearningEvents(state, [event])),
    ...(card && { cards: withCard(state.cards, card) }),
    ...(streak && !state.streak.includes(streak) && { streak: [...state.streak, streak] }),
    ...(listening && {
      listening: withListening(state.listening, listening),
      listeningTotalMs: Math.max(listeningTotalMs, state.listeningTotalMs ?? 0),
    }),
  }
}

function withCard(cards: readonly CardRow[], card: CardRow): readonly CardRow[] {
  const known = cards.find(({ identity_id }) => identity_id === card.identity_id)
  if (!known) return [...cards, card]
  const isOlder = (card.revision ?? 0) < (known.revision ?? 0)
  return isOlder ? cards : cards.map((each) => (each === known ? card : each))
}

function withListening(days: readonly ListeningEntry[], { day, ms }: ListeningEntry) {
  const known = days.find((each) => each.day === day)?.ms ?? 0
  return [...days.filter((each) => each.day !== day), { day, ms: Math.max(ms, known) }]
}
