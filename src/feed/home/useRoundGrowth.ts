import { useState } from 'react'
import { NO_BOOKS, useLearningGrowth } from '@/learning/growth/useLearningGrowth'
import type { RecallSession } from '@/learning/recall/recallSession'
import type { LearningPagerInputs } from './LearningPagerInputs'

type Learner = Pick<LearningPagerInputs, 'userId' | 'spaceId' | 'visible'>

/**
 * The learner's growth as it was at a round's first answer. The results add the words that the round
 * has mastered to it: figures that the server had already raised would count them twice.
 */
export function useGrowthBeforeRound(
  { userId, spaceId, visible }: Learner,
  session: RecallSession | undefined,
) {
  const { data } = useLearningGrowth(userId, spaceId, NO_BOOKS, visible && session !== undefined)
  const [before, setBefore] = useState(data)
  const isHeld = before !== null && !!session?.responses.length
  if (!isHeld && before !== data) setBefore(data)
  return before
}
