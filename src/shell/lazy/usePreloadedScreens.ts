import { useEffect } from 'react'
import { useStartupSettled } from '@/lib/startup/startupMilestones'
import { WorkOwner } from '@/lib/work/workScheduler'
import * as lazyScreens from './lazyScreens'

/** Once start-up has settled, loads the other screens: one at a time, and never during a gesture. */
export function usePreloadedScreens(): void {
  const settled = useStartupSettled()
  useEffect(() => {
    if (!settled) return
    const owner = new WorkOwner()
    for (const [name, screen] of Object.entries(lazyScreens)) owner.defer(name, screen.preload)
    return () => owner.dispose()
  }, [settled])
}
