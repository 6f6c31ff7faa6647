import type { LearningDay } from '@/learning/progress/learningDay'
import { asRecord, isFilled, isTime } from '@/lib/valueChecks'
import {
  recallOutcomes,
  type RecallOutcome,
  type RecallSession,
  type WordOutcome,
} from './recallSession'

/** What is needed to go on with an unfinished session after a restart. */
export type RecallCheckpoint = {
  version: 1
  sessionId: string
  day: LearningDay
  savedAt: string
  limit: number | null
  priorOutcomes: readonly WordOutcome[]
  /** `requeued`: open again, because it was answered wrongly. */
  remaining: readonly { identityId: string; requeued?: true }[]
}

export type ResumableRecall = Pick<RecallCheckpoint, 'sessionId' | 'priorOutcomes'> & {
  orderedIds: readonly string[]
}

const MOST_WORDS = 300
const OUTCOMES: readonly RecallOutcome[] = ['passed', 'failed', 'skipped']

/** Null when nothing was answered yet, or nothing is left. */
export function snapshotRecallCheckpoint(
  session: RecallSession,
  limit: number | null,
  savedAt: string,
): RecallCheckpoint | null {
  const outcomes = recallOutcomes(session)
  const open = session.items.slice(session.responses.length)
  if (!isDayForm(session.day) || outcomes.size === 0 || open.length === 0) return null
  const words = [...new Set(open.map(({ card }) => card.identity.identityId))]
  return {
    version: 1,
    sessionId: session.id,
    day: session.day,
    savedAt,
    limit: isLimit(limit) ? limit : null,
    priorOutcomes: listOf(outcomes).slice(0, MOST_WORDS),
    remaining: words
      .slice(0, MOST_WORDS)
      .map((word) => remainingEntry(word, outcomes.get(word) === 'failed')),
  }
}

export function decodeRecallCheckpoint(value: unknown): RecallCheckpoint | null {
  if (value === null) return null
  const { version, sessionId, day, savedAt, limit, priorOutcomes, remaining } = asRecord(value)
  const isValid =
    version === 1 &&
    isFilled(sessionId) &&
    isDayForm(day) &&
    isTime(savedAt) &&
    (limit === null || isLimit(limit)) &&
    isWordList(priorOutcomes) &&
    isWordList(remaining) &&
    remaining.length > 0
  if (!isValid) throw new Error('Invalid recall checkpoint.')
  return {
    version,
    sessionId,
    day,
    savedAt,
    limit,
    priorOutcomes: priorOutcomes.map(decodeOutcome),
    remaining: remaining.map(decodeRemaining),
  }
}

type RecallNow = {
  /** Words that can still be asked. */
  candidateIds: ReadonlySet<string>
  /** Words whose right answer waits for its upload. */
  passedIds: ReadonlySet<string>
  day: LearningDay
}

/** The part of a checkpoint that can be gone on with now, if any. */
export function reconcileRecallCheckpoint(
  checkpoint: RecallCheckpoint | null,
  { candidateIds, passedIds, day }: RecallNow,
): ResumableRecall | null {
  if (checkpoint?.day !== day) return null
  const { sessionId, priorOutcomes, remaining } = checkpoint
  const outcomes = new Map(priorOutcomes.map(({ identityId, outcome }) => [identityId, outcome]))
  const open = new Set<string>()
  for (const { identityId } of remaining) {
    if (passedIds.has(identityId)) {
      if (outcomes.get(identityId) !== 'failed') outcomes.set(identityId, 'passed')
    } else if (candidateIds.has(identityId)) open.add(identityId)
  }
  return open.size > 0
    ? { sessionId, orderedIds: [...open], priorOutcomes: listOf(outcomes) }
    : null
}

function decodeOutcome(entry: unknown): WordOutcome {
  const { identityId, outcome: given } = asRecord(entry)
  const outcome = OUTCOMES.find((known) => known === given)
  if (!isFilled(identityId) || !outcome) throw new Error('Invalid recall checkpoint outcome.')
  return { identityId, outcome }
}

function decodeRemaining(entry: unknown) {
  const { identityId, requeued = false } = asRecord(entry)
  if (!isFilled(identityId) || typeof requeued !== 'boolean') {
    throw new Error('Invalid recall checkpoint item.')
  }
  return remainingEntry(identityId, requeued)
}

const remainingEntry = (identityId: string, requeued: boolean) =>
  requeued ? { identityId, requeued } : { identityId }

const listOf = (outcomes: ReadonlyMap<string, RecallOutcome>): WordOutcome[] =>
  [...outcomes].map(([identityId, outcome]) => ({ identityId, outcome }))

const isDayForm = (value: unknown): value is LearningDay =>
  typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value)

const isLimit = (value: unknown): value is number =>
  Number.isSafeInteger(value) && Number(value) >= 1

const isWordList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && value.length <= MOST_WORDS
