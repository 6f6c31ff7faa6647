import { NO_BOOKS, useLearningGrowth } from '@/learning/growth/useLearningGrowth'
import { newlyMastered } from '@/learning/recall/recallRoundResults'
import type { RecallSession } from '@/learning/recall/recallSession'
import { useSessionState } from '@/lib/session/sessionMemory'
import type { GrowthFigures } from './counts/closingPages'
import type { LearningPagerInputs } from './LearningPagerInputs'

/**
 * The learner's growth, with the mastered words as they stood before the round. The results add the
 * round's own to them: a figure that the server had already raised would count those twice.
 */
export function useRoundGrowth(
  { userId, spaceId, visible }: Pick<LearningPagerInputs, 'userId' | 'spaceId' | 'visible'>,
  session: Pick<RecallSession, 'responses' | 'priorResults'> | undefined,
): GrowthFigures | null {
  const { data } = useLearningGrowth(userId, spaceId, NO_BOOKS, visible && session !== undefined)
  const latest = data?.memory.mastered
  const [atFirstAnswer, setMastered] = useSessionState(`round-growth:${spaceId}`, () => latest)
  const isHeld = atFirstAnswer !== undefined && !!session?.responses.length
  if (!isHeld && atFirstAnswer !== latest) setMastered(latest)
  if (!data) return null
  // What was answered before a restart has reached the server since.
  const mastered =
    (atFirstAnswer ?? data.memory.mastered) - newlyMastered(session?.priorResults ?? [])
  return { ...data, memory: { ...data.memory, mastered: Math.max(0, mastered) } }
}
