import { validDailyNewGoal } from '@/learning/progress/dailyGoals'
import { loadDailyNewTarget } from '@/learning/progress/dailyProgress'
import { PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { invalidDailyTarget, saveDailyNewTarget } from '@/learning/progress/studyPlanSync'
import { asUuid } from '@/lib/ids/publicIds'
import { queryOwner } from '@/lib/query/accountSession'
import { createQueryRead, type ReadContract } from '@/lib/query/reads'
import { crypto } from '@/platform/crypto'

/** A saved target renews every query whose key holds the word "daily-target". */
export function dailyTargetRead(spaceId: string): ReadContract<number> {
  return createQueryRead(
    {
      queryKey: [PROGRESS_READS.dailyTarget, ...queryOwner(), 'new', spaceId],
      queryFn: () => loadDailyNewTarget(spaceId),
      networkMode: 'always',
      meta: { languageIndependent: true },
    },
    'local',
  )
}

/** Committing it again saves again only after a failure. */
export function prepareDailyTarget({ scopeId, target }: { scopeId: string; target: number }) {
  if (!asUuid('spc_', scopeId) || !validDailyNewGoal(target)) throw invalidDailyTarget()
  let saving: ReturnType<typeof saveDailyNewTarget> | undefined
  return Object.freeze({
    id: crypto.randomUuid(),
    commit: () =>
      (saving ??= saveDailyNewTarget(scopeId, target).catch((error: unknown) => {
        saving = undefined
        throw error
      })),
  })
}
