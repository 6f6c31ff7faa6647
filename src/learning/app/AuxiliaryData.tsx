import { useQueryClient } from '@tanstack/react-query'
import { createContext, useEffect, useState, type ReactNode } from 'react'
import { observeClipVersions } from '@/learning/content/observeClipVersions'
import { useStreak, type StreakState } from '@/learning/progress/useStreak'
import { studySummaryQuery } from '@/learning/study/reads/studySummary'
import { useStudyCenter, type StudyCenterState } from '@/learning/study/reads/useStudyCenter'
import { useStartupSettled } from '@/lib/startup/startupMilestones'
import { WorkOwner } from '@/lib/work/workScheduler'
import { useAppActive } from '@/ui/useAppActive'
import { useAccountVisible, useCenterActive, useHomeVisible } from './LearningNavigation'
import { useLearningSetup } from './LearningSetup'
import { useRequiredContext } from './useRequiredContext'

const CenterContext = createContext<StudyCenterState | null>(null)
const StreakContext = createContext<StreakState | null>(null)

export const useLearningCenter = () => useRequiredContext(CenterContext)
export const useLearningStreak = () => useRequiredContext(StreakContext)

/**
 * What the first clip doesn't need. It waits until start-up has settled, or until the learner turns
 * to another page. Made anew for each learner and learning space.
 */
export function AuxiliaryDataProvider(props: { routePath: string; children?: ReactNode }) {
  const { session, learning } = useLearningSetup()
  const settled = useStartupSettled()
  const homeVisible = useHomeVisible()
  const accountVisible = useAccountVisible()
  const [enabled, setEnabled] = useState(false)
  if (!enabled && session && learning && (settled || !homeVisible)) setEnabled(true)

  const userId = session?.user.id ?? null
  const spaceId = enabled ? (learning?.scopeId ?? null) : null
  const showsStreak = homeVisible || accountVisible || props.routePath === '/streak'
  const streak = useStreak(userId, spaceId, showsStreak)
  const center = useStudyCenter(spaceId, useCenterActive())
  useStudySummaryPrefetch(settled ? spaceId : null)
  useClipVersions(settled ? userId : null)

  return (
    <CenterContext value={center}>
      <StreakContext value={streak}>{props.children}</StreakContext>
    </CenterContext>
  )
}

function useStudySummaryPrefetch(spaceId: string | null): void {
  const client = useQueryClient()
  useEffect(() => {
    if (!spaceId) return
    const work = new WorkOwner()
    work.defer('study-summary', () => client.prefetchQuery(studySummaryQuery(client, spaceId)))
    return () => work.dispose()
  }, [client, spaceId])
}

/** Learns of clips that were changed or withdrawn, while the application is in front. */
function useClipVersions(accountId: string | null): void {
  const foreground = useAppActive()
  useEffect(
    () => (accountId ? observeClipVersions(accountId, foreground) : undefined),
    [accountId, foreground],
  )
}
