import { useEffect, useEffectEvent } from 'react'
import type { Animated } from 'react-native'
import { springTo, timeTo } from '@/feed/cards/motion'
import { MEMORY_LADDER_MOTION } from '@/learning/recall/memoryLadderMotion'
import { useReducedMotion } from '@/ui/useReducedMotion'

type Mover = {
  spring(value: Animated.Value, to: number, spring: Parameters<typeof springTo>[2]): void
  time(value: Animated.Value, to: number, timing: Parameters<typeof timeTo>[2]): void
}

type ChargeSchedule = {
  /** Another one starts it again. */
  runKey: string | number
  /** Without it only `gather` happens. */
  charging: boolean
  popDelayMs?: number
  gather(): void
  pop(move: Mover): void
  settle(move: Mover): void
}

const ANIMATED: Mover = {
  spring: (...step) => springTo(...step).start(),
  time: (...step) => timeTo(...step).start(),
}
const AT_ONCE: Mover = {
  spring: (value, to) => value.setValue(to),
  time: (value, to) => value.setValue(to),
}

/** The three steps of everything that charges. Reduced motion keeps their times, and jumps. */
export function useChargeSchedule(schedule: ChargeSchedule): void {
  const { runKey, charging, popDelayMs = MEMORY_LADDER_MOTION.popDelayMs } = schedule
  const move = useReducedMotion({ assumed: false }) ? AT_ONCE : ANIMATED
  const take = useEffectEvent((step: 'gather' | 'pop' | 'settle') => schedule[step](move))
  useEffect(() => {
    take('gather')
    if (!charging) return
    const timers = [
      setTimeout(() => take('pop'), popDelayMs),
      setTimeout(() => take('settle'), MEMORY_LADDER_MOTION.settleDelayMs),
    ]
    return () => timers.forEach(clearTimeout)
  }, [runKey, charging, popDelayMs])
}
