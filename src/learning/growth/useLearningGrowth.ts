import { useMemo } from 'react'
import { useRead } from '@/lib/state/screenBindings'
import { learningGrowthRead } from './learningGrowthRead'
import type { GrowthBook, LearningGrowthSnapshot } from './LearningGrowthSnapshot'

export type LearningGrowthState = {
  /** Stays when a later read fails. */
  data: LearningGrowthSnapshot | null
  error: boolean
  retry: () => void
}

/** For callers that show no books: a new list at each draw would give a new snapshot each time. */
export const NO_BOOKS: readonly GrowthBook[] = []

export function useLearningGrowth(
  userId: string | null | undefined,
  spaceId: string | null | undefined,
  books: readonly GrowthBook[],
  active = true,
): LearningGrowthState {
  const read = useMemo(
    () => (userId && spaceId ? learningGrowthRead(userId, spaceId) : null),
    [userId, spaceId],
  )
  const { data, error } = useRead(read, { active })
  const snapshot = data?.value
  return {
    data: useMemo(() => (snapshot ? { ...snapshot, books: [...books] } : null), [snapshot, books]),
    error: error !== null,
    retry: () => void read?.refresh().catch(() => {}), // it comes back as `error`
  }
}
