import { useMemo } from 'react'
import { isInABook } from './studyFilters'
import type { StudyWord } from './StudySnapshot'
import { cachedStudySnapshot } from './studySnapshotSource'
import { useStudyPreparation } from './useStudyPreparation'
import { useStudySummary, type StudySummaryState } from './useStudySummary'

export type StudyCenterState = StudySummaryState & {
  /** The words of the studied books by their ids, once they are cached. */
  activeWords?: ReadonlyMap<string, StudyWord>
}

export function useStudyCenter(spaceId: string | null, active = true): StudyCenterState {
  const summary = useStudySummary(spaceId, active)
  const { preparation, prepareAgain } = useStudyPreparation(spaceId, { active })
  const words = spaceId ? cachedStudySnapshot(spaceId)?.words : undefined
  const activeWords = useMemo(
    () => words && new Map(words.filter(isInABook).map((word) => [word.id, word])),
    [words],
  )
  const error = summary.error ?? preparation.error
  return useMemo(
    () => ({ ...summary, error, activeWords, retry: () => prepareAgain().then(summary.retry) }),
    [summary, error, activeWords, prepareAgain],
  )
}
