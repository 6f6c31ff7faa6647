import { learningDayBounds } from '../../../src/learning/progress/learningDay.ts'
import type { FeedItems } from '../feed/feedItems.ts'
import type { Learning } from '../learning/learning.ts'
import type { LearningEvent } from '../learning/learningEvents.ts'
import type { Space } from '../learning/spaces.ts'
import { cardRow } from './feedState.ts'

/**
 * What of the feed state and of the words to recall has changed with an event, as it is now. So a
 * device needn't fetch either again, which may hold thousands of words.
 */
export function eventChanges(space: Space, event: LearningEvent, services: Services) {
  const { progress, goals, events } = services.learning
  const { dayOf, timeZone } = space.calendar
  const day = dayOf(event.at)
  const bounds = learningDayBounds(timeZone, event.at)
  if (event.fact === 'listening') {
    const listening = { day, ms: events.listenedMs(space, bounds) }
    return { listening, listeningTotalMs: events.listenedMs(space) }
  }
  const wordId = 'wordId' in event ? event.wordId : ''
  const card = progress.states(space, [wordId]).get(wordId)?.card
  if (!card) return {}
  const reached = goals.settle(space, progress.introductions(space, bounds))
  return {
    card: cardRow(card),
    question: services.feedItems.questionOf(space, wordId),
    /** The moment of study with which the day belongs to the streak. */
    streak: reached.find((at) => dayOf(at) === day) ?? null,
  }
}

type Services = { learning: Learning; feedItems: FeedItems }
