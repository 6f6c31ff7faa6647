import type { FeedState } from './feedState'
import type { LearningEvent } from './learningEvents'

/**
 * The introductions and recalls of a feed state, followed by those of events that it may lack. Words
 * are counted once a day, so an event that it holds already does no harm.
 */
export function withLearningEvents(state: FeedState, events: readonly LearningEvent[]) {
  const introduced = [...state.introduced]
  const recalls = [...(state.recalls ?? [])]
  const isLearned = (word: string) =>
    state.cards.some(({ identity_id, reps }) => identity_id === word && (reps ?? 0) > 0)

  for (const { identityId, reviewedAt, resolution } of events) {
    if (!identityId) continue
    const row = { identity_id: identityId, reviewed_at: reviewedAt }
    if (resolution.action === 'recall_meaning') {
      recalls.push(row)
      if (!isLearned(identityId)) introduced.push(row)
    } else if (resolution.action === 'advance_no_question') {
      if (resolution.watchCompletion === 'ended') introduced.push(row)
    }
  }
  return { introduced, recalls }
}
