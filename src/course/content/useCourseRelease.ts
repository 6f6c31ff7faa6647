/*
 * Starts the switch to a newer release once the account's usable release and the latest one are
 * both known, and folds the errors of these reads, of the preparation and of the stored progress
 * into one loadError. retryLoad reads the failed settings again and restarts the switch.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import { errorFromFault } from '@/lib/errors/contractFault'
import { startReleaseSwitch, type PathWalker } from './releaseSwitch'
import type { CourseSources } from './useCourseSources'

/** Moves the learner on to newer releases, and tells what keeps the course from being shown. */
export function useCourseRelease(sources: CourseSources, walker: PathWalker | undefined) {
  const { account, owner, usable, navigation, latest, publishedRelease, stored, hasSpace } = sources
  const [preparationError, onPreparationError] = useState<unknown>(null)
  const [retries, setRetries] = useState(0)

  const setting = account?.usable
  const usableRelease = usable.data?.value
  const latestRelease = latest.data
  useEffect(() => {
    // Only undefined holds the switch back on the usable side: a release that was read as null
    // still goes on.
    if (!setting || usableRelease === undefined || !latestRelease) return
    return startReleaseSwitch({
      setting,
      usable: usableRelease,
      latest: latestRelease,
      walker,
      owner,
      onPreparationError,
    })
  }, [setting, usableRelease, latestRelease, walker, owner, retries])

  // Memoized so that the error, and with it retryLoad, keeps its identity between renders.
  const usableError = useMemo(() => usable.error && errorFromFault(usable.error), [usable.error])
  // A release that can be shown hides every release error. Without one, the account's own read
  // comes first, then the preparation, then the latest release.
  const releaseError = publishedRelease ? null : (usableError ?? preparationError ?? latest.error)

  const { refetch: refetchRelease } = latest
  const { refetch: refetchProgress } = stored
  const retryLoad = useCallback(() => {
    // A failure shows through the read itself.
    if (navigation.error) account?.navigation.read.refresh().catch(() => {})
    if (usableError) account?.usable.refresh().catch(() => {})
    // The count is read nowhere else: as a dependency it makes the effect above run again.
    setRetries((count) => count + 1)
    // A request that is already running is joined, not cancelled and sent anew.
    void refetchRelease({ cancelRefetch: false })
    if (hasSpace) void refetchProgress()
  }, [account, navigation.error, usableError, hasSpace, refetchRelease, refetchProgress])

  return { loadError: releaseError ?? stored.error, retryLoad }
}
