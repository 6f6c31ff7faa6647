import { useState } from 'react'
import { isStartupReleased } from './startup'

/**
 * True until something is known for the first time, behind the start-up picture. What would then be
 * mounted anew isn't built for nobody. Later changes hold nothing back.
 */
export function useStartupHold(isPending: boolean): boolean {
  const [isHeld, setHeld] = useState(() => isPending && !isStartupReleased())
  if (isHeld && !isPending) setHeld(false)
  return isHeld && isPending
}
