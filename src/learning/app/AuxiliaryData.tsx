import { createContext, useEffect, useState, type ReactNode } from 'react'
import { observeClipVersions } from '@/learning/content/observeClipVersions'
import { useStreak, type StreakState } from '@/learning/progress/useStreak'
import { useStartupSettled } from '@/lib/startup/startupMilestones'
import { useAppActive } from '@/ui/useAppActive'
import { useAccountVisible, useHomeVisible } from './LearningNavigation'
import { useLearningSetup } from './LearningSetup'
import { useRequiredContext } from './useRequiredContext'

const StreakContext = createContext<StreakState | null>(null)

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
  useClipVersions(settled ? userId : null)

  return <StreakContext value={streak}>{props.children}</StreakContext>
}

/** Learns of clips that were changed or withdrawn, while the application is in front. */
function useClipVersions(accountId: string | null): void {
  const foreground = useAppActive()
  useEffect(
    () => (accountId ? observeClipVersions(accountId, foreground) : undefined),
    [accountId, foreground],
  )
}
