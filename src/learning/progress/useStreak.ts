/*
 * Tells a screen about the learner's streak and whether today's part of it is still to be
 * announced. Two reads feed it, the streak and a marker of the last day seen, and `pending` comes
 * from comparing them. Dismissing writes the marker through a device operation, whose outcome
 * flows back into `error` and can be tried again with `retry`.
 */
import { useCallback, useMemo, useState } from 'react'
import { errorText } from '@/lib/errors/errorText'
import { queryOwner } from '@/lib/query/accountSession'
import { replicaRead } from '@/lib/query/reads'
import type { DeviceOperation } from '@/lib/device/deviceOperations'
import { useOperation, useRead } from '@/lib/state/screenBindings'
import { debugFail } from '@/lib/telemetry/debugLog'
import { loadStreak, type Streak } from './dailyProgress'
import { PROGRESS_READS } from './invalidateReads'
import { nextDayAsked, type LearningDay } from './learningDay'
import { learningPresentationMarker } from './presentationMarker'

export type StreakState = {
  data: Streak | null
  error: boolean
  /** Today belongs to the streak, and the learner hasn't been told yet. */
  pending: boolean
  /** Marks a day as seen, today unless another is given. */
  dismiss: (day?: LearningDay) => void
  retry: () => void
}

export function useStreak(
  userId: string | null,
  spaceId: string | null,
  active = true,
): StreakState {
  const sources = useMemo(() => streakSources(userId, spaceId), [userId, spaceId])
  const streak = useRead(sources?.streak, { active })
  const seen = useRead(sources?.seen.read, { active })
  // The operation is kept with the sources it was made for. After a change of user or space they
  // no longer match, so an old write can't affect the new state.
  const [write, setWrite] = useState<{ sources: unknown; operation: DeviceOperation<boolean> }>()
  const operation = write?.sources === sources ? write.operation : null
  const execution = useOperation(operation)?.execution

  const data = streak.data?.value ?? null
  const today = data?.today
  // Until the streak is loaded there is no default day, and a call without one does nothing.
  const dismiss = useCallback(
    (day = today) => {
      if (!day || !sources) return
      try {
        // Preparing can throw at once, while committing fails later as a rejection, hence two ways
        // to the log. The operation is stored before the commit so that its progress is followed
        // from the start.
        const prepared = sources.seen.mark.prepare(day)
        setWrite({ sources, operation: prepared })
        prepared.commit().catch(logFailure)
      } catch (error) {
        logFailure(error)
      }
    },
    [today, sources],
  )
  // Renews both reads and commits the same operation again unless it has completed. Without an
  // operation, the last step does nothing.
  const retry = useCallback(() => {
    sources?.streak.refresh().catch(logFailure)
    sources?.seen.read.refresh().catch(logFailure)
    if (operation?.snapshot().execution.phase !== 'completed') operation?.commit().catch(logFailure)
  }, [sources, operation])

  const error = Boolean(streak.error ?? seen.error ?? (execution && 'error' in execution))
  // False until both reads have come. Days compare as text in date order: with 2024-05-01 seen,
  // 2024-05-02 is pending if the streak includes it.
  const pending = Boolean(
    data && seen.data && data.days.includes(data.today) && seen.data.value < data.today,
  )
  return useMemo(
    () => ({ data, error, pending, dismiss, retry }),
    [data, error, pending, dismiss, retry],
  )
}

function streakSources(userId: string | null, spaceId: string | null) {
  const [accountId, sessionId] = queryOwner()
  // The reads exist only for the user who owns the current session's queries. Otherwise the hook
  // stays empty, and dismissing or retrying has no effect.
  if (!userId || !spaceId || userId !== accountId || !sessionId) return null
  return {
    seen: learningPresentationMarker(userId, spaceId, 'streak-seen'),
    streak: replicaRead(
      [PROGRESS_READS.streak, userId, spaceId],
      ['learning_spaces'],
      () => loadStreak(spaceId),
      {
        refreshAt: nextDayAsked,
        languageIndependent: true,
      },
    ),
  }
}

function logFailure(error: unknown): void {
  debugFail('sync', 'streak_seen_failed', { reason: errorText(error) })
}
