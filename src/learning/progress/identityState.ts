import { asPublicId } from '@/lib/ids/publicIds'
import type { CardRow, IdentityRow } from './feedState'

export type LearningPhase = 'new' | 'learning' | 'review' | 'relearning'

/** A word and where it stands in its schedule. Only the server moves it. */
export type IdentityState = {
  identityId: string
  targetId: string
  writtenForm: string
  reading?: string
  authorityKey: string
  phase: LearningPhase
  dueAt?: string
  dueQueue?: string
  stability?: number
  difficulty?: number
  scheduledDays: number
  scheduledSecs: number
  remainingSteps?: number
  reps: number
  lapses: number
  lastReviewAt?: string
  revision: number
}

/** Null for a row that names no word. Without a card the word is new. */
export function identityStateOf(row: IdentityRow, card?: CardRow): IdentityState | null {
  const identityId = asPublicId('idn_', row.identity_id)
  const targetId = asPublicId('tgt_', row.identity_id)
  if (!identityId || !targetId || !row.written_form || !row.authority_key) return null
  return {
    identityId,
    targetId,
    writtenForm: row.written_form,
    reading: row.reading ?? undefined,
    authorityKey: row.authority_key,
    phase: card?.phase ?? 'new',
    dueAt: card?.due_at ?? undefined,
    dueQueue: card?.due_queue ?? undefined,
    stability: card?.stability ?? undefined,
    difficulty: card?.difficulty ?? undefined,
    scheduledDays: Number(card?.scheduled_days ?? 0),
    scheduledSecs: Number(card?.scheduled_secs ?? 0),
    remainingSteps: card?.remaining_steps == null ? undefined : Number(card.remaining_steps),
    reps: Number(card?.reps ?? 0),
    lapses: Number(card?.lapses ?? 0),
    lastReviewAt: card?.last_review_at ?? undefined,
    revision: Number(card?.revision ?? 0),
  }
}
