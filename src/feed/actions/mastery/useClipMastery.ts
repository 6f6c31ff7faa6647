import { readManualMastery } from '@/learning/study/commands/manualMastery'
import { replicaRead } from '@/lib/query/reads'
import { useRead } from '@/lib/state/screenBindings'

/** Whether the learner has marked the word as known by hand. */
export function useClipMastery(spaceId: string | undefined, targetId: string | undefined) {
  const read =
    spaceId && targetId
      ? replicaRead(['mastery', spaceId, targetId], ['manual_mastery'], () =>
          readManualMastery(spaceId, targetId),
        )
      : null
  const { data, error } = useRead(read)
  return {
    mastered: data?.value ?? false,
    loading: read !== null && !data && !error,
    error: error !== null,
  }
}
