import { useEffect, useState } from 'react'
import { reducedMotion } from '@/platform/reduced-motion'

/**
 * Follows the system's wish for less movement. Until the system has answered, and when it can't,
 * `assumed` holds.
 */
export function useReducedMotion({ assumed }: { assumed: boolean }): boolean {
  const [reduced, setReduced] = useState(assumed)
  useEffect(() => {
    let waiting = true
    const stop = reducedMotion.subscribe((change) => {
      waiting = false // a change is newer than an answer that is still on its way
      setReduced(change)
    })
    reducedMotion.read().then(
      (answer) => waiting && setReduced(answer),
      () => {},
    )
    return () => {
      waiting = false
      stop()
    }
  }, [])
  return reduced
}
