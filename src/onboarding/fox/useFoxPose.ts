import { useEffect, useRef, useState } from 'react'
import { useFrameLoop } from '@/onboarding/shared/useFrameLoop'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { computePose } from './computePose'
import type { FoxPose } from './computePose'

/** A moment at which the eyes are open and every arm looks right. */
const STILL = { seconds: 0.4, pulse: 0 }
const REACTION_MS = 560

/** A new pose on every frame. Each new `reactKey` above 0 makes the fox glad for a moment. */
export function useFoxPose(mood: string, reactKey: number): FoxPose {
  const isStill = useReducedMotion({ assumed: false })
  const [moment, setMoment] = useState(STILL)
  const reactedAt = useRef(-Infinity)

  useEffect(() => {
    if (reactKey > 0) reactedAt.current = Date.now()
  }, [reactKey])
  useFrameLoop(
    !isStill,
    (elapsedMs) => {
      const age = (Date.now() - reactedAt.current) / REACTION_MS
      const pulse = age >= 0 && age < 1 ? Math.sin(Math.PI * age) : 0
      setMoment({ seconds: elapsedMs / 1000, pulse })
    },
    mood,
  )

  const { seconds, pulse } = isStill ? STILL : moment
  return computePose(mood, seconds, pulse)
}
