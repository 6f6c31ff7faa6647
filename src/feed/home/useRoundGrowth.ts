import { useState } from 'react'
import { NO_BOOKS, useLearningGrowth } from '@/learning/growth/useLearningGrowth'
import type { RecallSession } from '@/learning/recall/recallSession'
import type { GrowthFigures } from './counts/closingPages'
import type { LearningPagerInputs } from './LearningPagerInputs'

/**
 * The learner's growth, with the mastered words as they stood at the round's first answer. The results
 * add the round's own to them: a figure that the server had already raised would count those twice.
 */
export function useRoundGrowth(
  { userId, spaceId, visible }: Pick<LearningPagerInputs, 'userId' | 'spaceId' | 'visible'>,
  session: Pick<RecallSession, 'responses'> | undefined,
): GrowthFigures | null {
  const { data } = useLearningGrowth(userId, spaceId, NO_BOOKS, visible && session !== undefined)
  const latest = data?.memory.mastered
  const [mastered, setMastered] = useState(latest)
  const isHeld = mastered !== undefined && !!session?.responses.length
  if (!isHeld && mastered !== latest) setMastered(latest)
  return data && { ...data, memory: { ...data.memory, mastered: mastered ?? data.memory.mastered } }
}
