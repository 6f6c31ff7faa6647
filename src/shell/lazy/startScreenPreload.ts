import { whenStartupSettled } from '@/lib/startup/startupMilestones'
import type { Stop } from '@/lib/state/stateScope'
import { WorkOwner } from '@/lib/work/workScheduler'
import { whenStartupReleased } from '@/ui/startup/startup'
import * as lazyScreens from './lazyScreens'

/**
 * Loads the other screens: one at a time, never during a gesture, and not before start-up has settled.
 * On a slow line that can be long before the first screen, which they would only hold up.
 */
export function startScreenPreload(): Stop {
  const owner = new WorkOwner()
  void Promise.all([whenStartupSettled(), whenStartupReleased()]).then(() => {
    for (const [name, screen] of Object.entries(lazyScreens)) owner.defer(name, screen.preload)
  })
  return () => owner.dispose()
}
