import { useEffect, useState } from 'react'
import { reducedMotion } from '@/platform/reduced-motion'

/**
 * Follows the system's wish for less movement. Until the system has answered, and when it can't,
 * `assumed` holds.
 */
export const useReducedMotion = ({ assumed }: { assumed: boolean }): boolean =>
  useAnswer({ waiting: assumed, failed: assumed })

/** For what happens only once, and so waits for the answer. A system that can't tell counts as reduced. */
export const useKnownReducedMotion = (): boolean | undefined =>
  useAnswer({ waiting: undefined, failed: true })

function useAnswer<Waiting>({ waiting, failed }: { waiting: Waiting; failed: boolean }) {
  const [reduced, setReduced] = useState<boolean | Waiting>(waiting)
  useEffect(() => {
    let isWanted = true
    const stop = reducedMotion.subscribe((change) => {
      isWanted = false // a change is newer than an answer that is still on its way
      setReduced(change)
    })
    reducedMotion.read().then(
      (answer) => isWanted && setReduced(answer),
      () => isWanted && setReduced(failed),
    )
    return () => {
      isWanted = false
      stop()
    }
  }, [failed])
  return reduced
}
