import type { Dictionary } from '../dictionary/dictionary.ts'
import type { Learning } from '../learning/learning.ts'
import type { WordCard } from '../learning/scheduleWord.ts'
import type { Space } from '../learning/spaces.ts'
import { isRecall, studyDays, sum } from './studyDays.ts'

/** Devices count the recalls of their own today, which need not be the server's. */
const RECALLS_SENT_FOR_MS = 2 * 86_400_000

/** A space's words with their cards, and what the daily numbers are counted from. */
export function feedState(space: Space, learning: Learning, dictionary: Dictionary) {
  const { calendar } = space
  const states = [...learning.progress.states(space)]
  const cards = states.flatMap(([, { card }]) => card ?? [])
  const days = studyDays(learning.events.listening(space), [], calendar)
  const recently = new Date(Date.parse(calendar.now) - RECALLS_SENT_FOR_MS).toISOString()

  return {
    accountId: space.accountId,
    timeZone: calendar.timeZone,
    pendingTimeZone: space.pendingTimeZone,
    supportLanguage: space.language,
    dailyNewTarget: space.dailyNewTarget,
    dailyReviewCap: space.dailyReviewCap,
    identities: dictionary
      .entries(learning.books.studiedWords(space), space.language)
      .map((entry) => ({
        identity_id: entry.id,
        written_form: entry.word,
        reading: entry.reading,
        authority_key: entry.authorityKey,
      })),
    cards: cards.map(cardRow),
    masteredIds: states.filter(([, { manual }]) => manual).map(([id]) => id),
    knownIdentityIds: states.filter(([, { status }]) => status === 'mastered').map(([id]) => id),
    introduced: cards.map((card) => ({
      identity_id: card.identity_id,
      reviewed_at: card.introduced_at,
    })),
    recalls: learning.events
      .list(space, recently)
      .filter(isRecall)
      .map(({ wordId, at, fact }) => ({
        identity_id: wordId,
        reviewed_at: at,
        fact: fact === 'recall_repeat' ? 'recall_pass' : fact,
      })),
    streak: learning.goals.settle(
      space,
      cards.map((card) => card.introduced_at),
    ),
    listening: days.flatMap(({ day, listeningMs: ms }) => (ms > 0 ? [{ day, ms }] : [])),
    listeningTotalMs: sum(days.map((day) => day.listeningMs)),
    tellsChanges: true,
  }
}

export const cardRow = (card: WordCard) => ({
  identity_id: card.identity_id,
  phase: card.phase,
  due_at: card.due_at,
  due_queue: card.due_queue,
  stability: card.stability,
  difficulty: card.difficulty,
  scheduled_days: card.scheduled_days,
  scheduled_secs: card.scheduled_secs,
  remaining_steps: card.remaining_steps,
  reps: card.reps,
  lapses: card.lapses,
  last_review_at: card.last_review_at,
  revision: card.revision,
})
