/*
 * Starts the change stream and a repeating cache sweep for one client, and hands back a single
 * function that ends both.
 */
import { focusManager, type QueryClient } from '@tanstack/react-query'
import { trimStudyCache } from '@/dictionary/store/studyCache'
import { cachePolicy } from '@/lib/query/cachePolicy'
import type { Stop } from '@/lib/state/stateScope'
import { WorkOwner } from '@/lib/work/workScheduler'
import { cachedStudyIdentities } from './cachedStudyIdentities'
import { observeStudyChanges } from './observeStudyChanges'

/** Follows the study changes, and now and then trims the dictionary to its budget. */
export function observeLearningQueries(client: QueryClient): Stop {
  const { sweepMs, transientBytes } = cachePolicy.study
  const detach = observeStudyChanges(client)
  const work = new WorkOwner()
  // The ids are gathered when the sweep runs, not when it is deferred, so details cached in the
  // meantime are kept too.
  const sweep = () => trimStudyCache(transientBytes, cachedStudyIdentities(client))
  const timer = setInterval(() => {
    // Ticks without focus are skipped, not made up for later.
    if (focusManager.isFocused()) work.defer('study-cache', sweep, 'maintenance')
  }, sweepMs)
  let stopped = false
  return () => {
    if (stopped) return
    stopped = true
    clearInterval(timer)
    work.dispose()
    detach()
  }
}
