/*
 * Gives a screen the study time of one account in one space, as data, an error flag and a retry.
 * The underlying read is keyed by both ids and depends on the learning spaces table.
 */
import { useMemo } from 'react'
import { replicaRead } from '@/lib/query/reads'
import { useRead } from '@/lib/state/screenBindings'
import { loadListening } from './dailyProgress'
import { PROGRESS_READS } from './invalidateReads'
import { nextDayAsked } from './learningDay'

/** How long the learner has studied, today and this week and in all. Read anew with each new day. */
export function useProfileStudyTime(
  accountId: string | null | undefined,
  spaceId: string | null | undefined,
  active = true,
) {
  // Stays the same object until an id changes. Without both ids there is no read, and the data is
  // null.
  const read = useMemo(
    () => (accountId && spaceId ? studyTimeRead(accountId, spaceId) : null),
    [accountId, spaceId],
  )
  const { data, error } = useRead(read, { active })
  return {
    data: data?.value ?? null,
    error: error !== null,
    // The rejection is swallowed so that it doesn't go unhandled.
    retry: (): void => void read?.refresh().catch(() => {}),
  }
}

const studyTimeRead = (accountId: string, spaceId: string) =>
  replicaRead(
    [PROGRESS_READS.studyTime, accountId, spaceId],
    ['learning_spaces'],
    () => loadListening(accountId, spaceId),
    { refreshAt: nextDayAsked, languageIndependent: true },
  )
