import { useState } from 'react'
import type { Dispatch, SetStateAction } from 'react'

type PauseInputs = {
  /** The pause ends with it. */
  scope: string
  active: boolean
  pauseRequest: number
  resumeRequest: number
}

/** The learner's own pause, apart from the one that the screen asks for. */
export function useUserPause(
  inputs: PauseInputs,
): [paused: boolean, setPaused: Dispatch<SetStateAction<boolean>>] {
  const [paused, setPaused] = useState(false)
  const [seen, setSeen] = useState(inputs)
  const wish = wishOf(seen, inputs)
  if (wish !== undefined) {
    setSeen(inputs)
    setPaused(wish)
  }
  return [wish ?? paused, setPaused]
}

function wishOf(before: PauseInputs, now: PauseInputs): boolean | undefined {
  if (now.resumeRequest !== before.resumeRequest) return false
  if (now.pauseRequest !== before.pauseRequest) return true
  if (now.scope !== before.scope || now.active !== before.active) return false
  return undefined
}
