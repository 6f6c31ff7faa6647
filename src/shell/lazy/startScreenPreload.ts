import { whenStartupSettled } from '@/lib/startup/startupMilestones'
import type { Stop } from '@/lib/state/stateScope'
import { WorkOwner } from '@/lib/work/workScheduler'
import * as lazyScreens from './lazyScreens'

/** Once start-up has settled, loads the other screens: one at a time, and never during a gesture. */
export function startScreenPreload(): Stop {
  const owner = new WorkOwner()
  void whenStartupSettled().then(() => {
    for (const [name, screen] of Object.entries(lazyScreens)) owner.defer(name, screen.preload)
  })
  return () => owner.dispose()
}
