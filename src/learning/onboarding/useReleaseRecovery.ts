import type { UseQueryResult } from '@tanstack/react-query'
import { useEffect } from 'react'
import { appState } from '@/platform/app-state'

const FIRST_WAIT_MS = 1000
const LONGEST_WAIT_MS = 30_000

/**
 * A new learner is shown nothing without a release of the course, not even a button to try again.
 * A failed first load is repeated after growing waits, and when the learner comes back.
 */
export function useReleaseRecovery({ data, isError, errorUpdateCount, refetch }: UseQueryResult) {
  const failures = isError && data === undefined ? errorUpdateCount : 0
  useEffect(() => {
    if (failures === 0) return
    const waitMs = Math.min(FIRST_WAIT_MS * 2 ** (failures - 1), LONGEST_WAIT_MS)
    const timer = setTimeout(() => void refetch(), waitMs)
    const stop = appState.subscribe((state) => {
      if (state === 'active') void refetch()
    })
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [failures, refetch])
}
