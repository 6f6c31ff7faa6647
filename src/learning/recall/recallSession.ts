import type { LearningDay } from '@/learning/progress/learningDay'
import { MISSED_STEPS } from './memoryTier'
import type { RecallItem } from './recallItem'
import type { RecallRoundResult } from './recallRoundResults'

/** A request to run the home feed as a review of at most `limit` words. */
export type RecallRequest = { id: string; limit: number | null }

export type RecallOutcome = 'passed' | 'failed' | 'skipped'
export type WordOutcome = { identityId: string; outcome: RecallOutcome }

/** `recalled` is null for a question that was skipped. */
export type RecallResponse = { recalled: boolean | null; at: string }

/** One run through the words that are due. */
export type RecallSession = Readonly<{
  id: string
  day: LearningDay
  items: readonly RecallItem[]
  /** One for each answered item. So their number is the position of the first open one. */
  responses: readonly RecallResponse[]
  /** The position of the item on the screen. */
  index: number
  /** Its answer side is open. */
  revealed: boolean
  /** What the learner claims on the first open item, before it is committed. */
  draft?: { index: number; recalled: boolean }
  /** The outcomes of earlier runs of the same session. */
  priorOutcomes?: readonly WordOutcome[]
  /** Of the same words, for the results of the whole round. */
  priorResults?: readonly RecallRoundResult[]
}>

export type RecallAction =
  | { kind: 'view'; index: number }
  | { kind: 'draft'; recalled: boolean }
  | ({ kind: 'answer'; requeueTaskId?: string } & RecallResponse)
  | { kind: 'next' }

/** The session after an action. The very same session when the action isn't allowed now. */
export function changeRecall(session: RecallSession, action: RecallAction): RecallSession {
  const { items, responses, index, revealed, draft } = session
  const open = index === responses.length ? items[index] : undefined
  switch (action.kind) {
    case 'view': {
      const to = action.index
      if (!items[to] || to > responses.length) return session
      return { ...session, index: to, revealed: to < responses.length || draft?.index === to }
    }
    case 'draft':
      if (!open) return session
      return { ...session, revealed: true, draft: { index, recalled: action.recalled } }
    case 'answer': {
      const { recalled, at, requeueTaskId } = action
      if (!open || (!revealed && recalled !== null)) return session
      const again = recalled === false && requeueTaskId && requeued(open, requeueTaskId)
      return {
        ...session,
        items: again ? [...items, again] : items,
        responses: [...responses, { recalled, at }],
        revealed: true,
        draft: undefined,
      }
    }
    case 'next':
      if (index >= responses.length) return session
      return { ...session, index: index + 1, revealed: false, draft: undefined }
  }
}

/** What became of each word, in the order of their first answers. Once failed, a word stays so. */
export function recallOutcomes({ priorOutcomes = [], items, responses }: RecallSession) {
  const outcomes = new Map(priorOutcomes.map(({ identityId, outcome }) => [identityId, outcome]))
  responses.forEach(({ recalled }, index) => {
    const word = items[index]?.card.identity.identityId
    if (!word || outcomes.get(word) === 'failed') return
    if (recalled !== null) outcomes.set(word, recalled ? 'passed' : 'failed')
    else if (!outcomes.has(word)) outcomes.set(word, 'skipped')
  })
  return outcomes
}

/** The question once more, with the word as the server will have it after the wrong answer. */
function requeued({ task, card }: RecallItem, taskId: string): RecallItem {
  const { identity } = card
  const phase = identity.phase === 'review' ? 'relearning' : 'learning'
  const revision = identity.revision + 1
  return {
    task: { ...task, id: taskId },
    card: { ...card, identity: { ...identity, phase, remainingSteps: MISSED_STEPS, revision } },
  }
}
