import type { MemoryCounts } from '@/learning/growth/LearningGrowthPayload'
import type { CardRow, FeedState } from '@/learning/progress/feedState'
import { resolveMemoryTier, type MemoryTier } from '@/learning/recall/memoryTier'
import type { RecallRoundResult } from '@/learning/recall/recallRoundResults'
import { isInABook } from '@/learning/study/reads/studyFilters'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { asUuid } from '@/lib/ids/publicIds'

/** The words of the chosen books: those on each rung of the memory ladder, and those not met yet. */
export type BookWords = MemoryCounts & { pending: number; total: number }

type ListedWord = Pick<StudyWord, 'id' | 'status'>
type WordState = Pick<FeedState, 'identities' | 'cards' | 'knownIdentityIds'>

/** What the learner has just done, of which the server may not have heard. */
export type LatestWords = {
  /** The target ids of the words that were watched. */
  met?: readonly string[]
  results?: readonly Pick<RecallRoundResult, 'identityId' | 'stepOutcome'>[]
}

/** It has been met more than once, and no more than that counts until it is known again. */
const TIER_OF_MISSED: MemoryTier = 2

/** The vocabulary also knows what was claimed by hand. Without it, the feed's own state has to do. */
export function countBookWords(
  state: WordState,
  vocabulary: readonly StudyWord[] | undefined,
  { met = [], results = [] }: LatestWords,
): BookWords {
  const cards = new Map(state.cards.map((card) => [card.identity_id, card]))
  const latest = new Map<string | null, MemoryTier>()
  for (const { identityId, stepOutcome } of results) {
    const { kind, toTier } = stepOutcome
    latest.set(asUuid('idn_', identityId), kind === 'relearn' ? TIER_OF_MISSED : toTier)
  }
  const watched = new Set(met.map((targetId) => asUuid('tgt_', targetId)))

  const counts: Record<MemoryTier, number> = { 0: 0, 1: 0, 2: 0, 3: 0, 4: 0 }
  const words = vocabulary?.filter(isInABook) ?? listedWords(state, cards)
  for (const { id, status } of words) {
    const isMet = status !== 'pending' || watched.has(id)
    counts[latest.get(id) ?? (isMet ? tierOf(status, cards.get(id)) : 0)] += 1
  }
  const { 0: pending, 1: fresh, 2: consolidating, 3: solid, 4: mastered } = counts
  return { pending, fresh, consolidating, solid, mastered, total: words.length }
}

function listedWords(
  { identities, knownIdentityIds }: WordState,
  cards: ReadonlyMap<string, CardRow>,
): ListedWord[] {
  const known = new Set(knownIdentityIds)
  return identities.map(({ identity_id: id }) => ({
    id,
    status: known.has(id) ? 'mastered' : cards.has(id) ? 'learned' : 'pending',
  }))
}

/** A word that was met stands on the first rung at least. */
const tierOf = (status: ListedWord['status'], card?: CardRow): MemoryTier =>
  resolveMemoryTier({
    phase: card?.phase,
    scheduledDays: card?.scheduled_days ?? 0,
    reps: card?.reps ?? 0,
    manual: status === 'mastered',
  }) || 1
