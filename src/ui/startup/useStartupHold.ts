import { useState } from 'react'
import { isStartupReleased } from './startup'

/**
 * True until something is known for the first time, but only behind the start-up picture. Screens that
 * are mounted afresh once it is known then needn't be built twice.
 */
export function useStartupHold(isPending: boolean): boolean {
  const [isHeld, setHeld] = useState(() => isPending && !isStartupReleased())
  if (isHeld && !isPending) setHeld(false)
  return isHeld && isPending
}
