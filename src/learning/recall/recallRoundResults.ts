import { asRecord, isFilled } from '@/lib/valueChecks'
import { answerStep, askedTier, type MemoryStep } from './memoryTier'
import type { RecallSession } from './recallSession'

/** One word that was answered in the round. */
export type RecallRoundResult = {
  identityId: string
  word: string
  reading: string
  meaning: string
  stepOutcome: MemoryStep
  /** Before this round. Its step is 'graduated' all the same, when it is known again. */
  wasMastered: boolean
}

/** In the order of the first answers. A word that was missed once stays missed; a skip is no answer. */
export function recallRoundResults({ priorResults = [], items, responses }: RecallSession) {
  const results = new Map(priorResults.map((result) => [result.identityId, result]))
  responses.forEach(({ recalled }, index) => {
    const item = items[index]
    if (!item || recalled === null) return
    const { identity } = item.card
    const { identityId } = identity
    const wasMissed = results.get(identityId)?.stepOutcome.kind === 'relearn'
    const outcome = recalled && !wasMissed ? 'passed' : 'failed'
    results.set(identityId, {
      identityId,
      word: item.task.surface,
      reading: identity.reading ?? '',
      meaning: item.task.meaning,
      stepOutcome: answerStep(identity, outcome),
      wasMastered: askedTier(identity) === 4,
    })
  })
  return [...results.values()]
}

/** The words that the round has brought to the highest tier. */
export const newlyMastered = (
  results: readonly Pick<RecallRoundResult, 'stepOutcome' | 'wasMastered'>[],
): number =>
  results.filter(({ stepOutcome, wasMastered }) => stepOutcome.kind === 'graduated' && !wasMastered)
    .length

/** The answers of one session, as they are stored. */
export type StoredRoundResults = { sessionId: string; results: readonly RecallRoundResult[] }

export function decodeRoundResults(value: unknown): StoredRoundResults | null {
  if (value === null) return null
  const { sessionId, results } = asRecord(value)
  if (!isFilled(sessionId) || !Array.isArray(results) || !results.every(isResult)) {
    throw new Error('Invalid recall results.')
  }
  return { sessionId, results }
}

function isResult(value: unknown): value is RecallRoundResult {
  const { identityId, word, reading, meaning, stepOutcome } = asRecord(value)
  const texts = [word, reading, meaning, asRecord(stepOutcome).kind]
  return isFilled(identityId) && texts.every((text) => typeof text === 'string')
}
