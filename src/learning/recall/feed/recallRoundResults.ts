import { answerStep, askedTier, type MemoryStep } from '../memoryTier'
import type { RecallSession } from '../recallSession'

/** One word that was answered in the round. */
export type RecallRoundResult = {
  word: string
  reading: string
  meaning: string
  stepOutcome: MemoryStep
  /** Before this round. Its step is 'graduated' all the same, when it is known again. */
  wasMastered: boolean
}

/** In the order of the first answers. A word that was missed once stays missed; a skip is no answer. */
export function recallRoundResults({ items, responses }: RecallSession): RecallRoundResult[] {
  const results = new Map<string, RecallRoundResult>()
  responses.forEach(({ recalled }, index) => {
    const item = items[index]
    if (!item || recalled === null) return
    const { identity } = item.card
    const wasMissed = results.get(identity.identityId)?.stepOutcome.kind === 'relearn'
    const outcome = recalled && !wasMissed ? 'passed' : 'failed'
    results.set(identity.identityId, {
      word: item.task.surface,
      reading: identity.reading ?? '',
      meaning: item.task.meaning,
      stepOutcome: answerStep(identity, outcome),
      wasMastered: askedTier(identity) === 4,
    })
  })
  return [...results.values()]
}
