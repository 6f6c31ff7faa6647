import type { Database } from '../../database.ts'
import type { WordCard } from './scheduleWord.ts'
import type { Space } from './spaces.ts'

const CARD_COLUMNS = [
  'identity_id',
  'phase',
  'due_at',
  'due_queue',
  'stability',
  'difficulty',
  'scheduled_days',
  'scheduled_secs',
  'remaining_steps',
  'reps',
  'lapses',
  'last_review_at',
  'revision',
  'introduced_at',
  'last_met_at',
  'last_recall_at',
  'mastered_at',
  'askable_at',
  'meetings',
] as const satisfies readonly (keyof WordCard)[]

/** What the learner has said about a word by hand. */
type Claim = {
  identity_id: string
  mastered: number | null
  progress_override: string | null
  updated_at: string | null
}

/** Where a learner stands with a word. */
export type WordState = {
  status: 'pending' | 'learned' | 'mastered'
  /** Mastered by the learner's own word. Such a word is never due. */
  manual: boolean
  /** Mastered by the schedule, which goes on asking it now and then. */
  automatic: boolean
  masteredAt?: string
  /** When the word was first met, or else claimed. */
  addedAt?: string
  card?: WordCard
}

/** Clocks that differ by less are as good as right: a claim may have overtaken an earlier meeting. */
const CLOCK_SLACK_MS = 60_000

export const UNMET: WordState = { status: 'pending', manual: false, automatic: false }

export type WordStates = ReadonlyMap<string, WordState>
export type WordProgress = ReturnType<typeof createWordProgress>

/** The words' cards, with what the learner claims about them. */
export function createWordProgress(database: Database) {
  const inSpace = 'WHERE account_id = @accountId AND space_id = @id'
  const among = 'AND identity_id IN (SELECT value FROM json_each(@words))'
  const cardSql = `SELECT ${CARD_COLUMNS.join(', ')} FROM word_cards ${inSpace}`
  const claimSql = `SELECT identity_id, mastered, progress_override, updated_at
    FROM manual_mastery ${inSpace}`
  const reads = (condition: string) => ({
    cards: database.prepare<object, WordCard>(`${cardSql} ${condition}`),
    claims: database.prepare<object, Claim>(`${claimSql} ${condition}`),
  })
  const [all, some] = [reads(''), reads(among)]
  const save = database.prepare(
    `INSERT OR REPLACE INTO word_cards (account_id, space_id, ${CARD_COLUMNS.join(', ')})
     VALUES (@accountId, @id, ${CARD_COLUMNS.map((column) => `@${column}`).join(', ')})`,
  )
  const correctClaims = database.prepare(
    `UPDATE manual_mastery SET updated_at = @metAt ${inSpace}
     AND identity_id = @wordId AND updated_at > @aheadFrom`,
  )
  const introduced = database
    .prepare<object, string>(
      `SELECT introduced_at FROM word_cards ${inSpace}
       AND introduced_at >= @from AND introduced_at < @to`,
    )
    .pluck()

  return {
    /** The states of the named words, or else of every word that has a card or a claim. */
    states({ accountId, id }: Space, wordIds?: readonly string[]): WordStates {
      const { cards, claims } = wordIds ? some : all
      const parameters = { accountId, id, words: JSON.stringify(wordIds ?? []) }
      const states = new Map<string, WordState>()
      for (const card of cards.all(parameters)) states.set(card.identity_id, stateOf(card))
      for (const claim of claims.all(parameters)) {
        states.set(claim.identity_id, stateOf(states.get(claim.identity_id)?.card, claim))
      }
      return states
    },

    /** When words were first met, today or within other bounds. */
    introductions(
      { accountId, id, calendar: { todayBegins, todayEnds } }: Space,
      [from, to]: readonly [string, string] = [todayBegins, todayEnds],
    ): string[] {
      return introduced.all({ accountId, id, from, to })
    },

    /**
     * A claim of a time to come was made while its device's clock was ahead. It must not outlast the
     * meetings until then, so the first of them sets it right.
     */
    correctEarlyClaim({ accountId, id, calendar }: Space, wordId: string, metAt: string): void {
      const aheadFrom = new Date(Date.parse(calendar.now) + CLOCK_SLACK_MS).toISOString()
      if (metAt < aheadFrom) correctClaims.run({ accountId, id, wordId, metAt, aheadFrom })
    },

    /** Whether a meeting at this time is the first since the learner put the word back. */
    startsAfresh({ accountId, id }: Space, wordId: string, at: string): boolean {
      const parameters = { accountId, id, words: JSON.stringify([wordId]) }
      const claim = some.claims.get(parameters)
      if (!claim || claimedAt(claim) > at) return false
      const card = some.cards.get(parameters)
      return isPutAside(card, overrideOf(card, claim))
    },

    saveCard: ({ accountId, id }: Space, card: WordCard) =>
      void save.run({ ...card, accountId, id }),
  }
}

function stateOf(card: WordCard | undefined, claim?: Claim): WordState {
  const override = claim && overrideOf(card, claim)
  if (override === 'pending') return UNMET
  const manual = claim?.mastered === 1
  const bySchedule = override ? undefined : (card?.mastered_at ?? undefined)
  const masteredAt = bySchedule ?? (manual ? claimedAt(claim) : undefined)
  const status = masteredAt !== undefined ? 'mastered' : card || override ? 'learned' : 'pending'
  if (status === 'pending') return UNMET
  const addedAt = card?.introduced_at ?? (claim && claimedAt(claim))
  const current = isPutAside(card, override) ? undefined : card
  return { status, manual, automatic: bySchedule !== undefined, masteredAt, addedAt, card: current }
}

/**
 * Whether the word is learned from the beginning. A mastered one that is to be learned again would
 * otherwise be asked after months. Undoing the claim brings the card back.
 */
const isPutAside = (card: WordCard | undefined, override: string | null | undefined): boolean =>
  override === 'pending' || (override === 'learned' && Boolean(card?.mastered_at))

/** A status that was set by hand holds until the word is met again. */
function overrideOf(card: WordCard | undefined, claim: Claim): string | null {
  return card && card.last_met_at >= claimedAt(claim) ? null : claim.progress_override
}

const claimedAt = (claim: Claim) => claim.updated_at ?? ''

/** When the word is asked next. */
export const nextReviewOf = ({ card, manual }: WordState): string | null =>
  card && !manual ? card.askable_at : null
