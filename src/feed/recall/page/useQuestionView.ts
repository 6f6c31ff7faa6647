import { useMemo } from 'react'
import { answerStep, askedTier } from '@/learning/recall/memoryTier'
import type { RecallQuestionState } from './RecallPageProps'

/** What a page shows of its question. */
export function useQuestionView(state: RecallQuestionState) {
  const { item, extraClip, response, draftRecalled, revealed } = state
  const judgement = response?.recalled ?? draftRecalled
  const { identity } = item.card
  return {
    clip: extraClip ?? item.card.clip,
    transcript: useMemo(() => markedTranscript({ item, extraClip }), [item, extraClip]),
    isExtra: extraClip !== undefined,
    /** The answer side is open. */
    exposed: extraClip !== undefined || revealed || judgement !== undefined,
    judgement,
    tier: askedTier(identity),
    step: judgement === undefined ? null : answerStep(identity, judgement ? 'passed' : 'failed'),
  }
}

/** A question asks for one place in its sentence. An example shows the word wherever it stands. */
function markedTranscript({ item, extraClip }: Pick<RecallQuestionState, 'item' | 'extraClip'>) {
  const { task, card } = item
  const { transcript } = (extraClip ?? card.clip).material
  const tokens = transcript.tokens.map((token) => ({
    ...token,
    isTarget: extraClip
      ? token.identityId === card.identity.identityId
      : token.tokenId === task.tokenId,
  }))
  return { ...transcript, tokens }
}
