import { useEffect } from 'react'
import {
  cancelAnimation,
  Easing,
  useSharedValue,
  withDelay,
  withRepeat,
  withTiming,
  type SharedValue,
} from 'react-native-reanimated'

export type Clock = SharedValue<number>

/** `rest` is where it stands until it first runs, and so in the still picture. */
type Loop = { ms: number; rest: number; delay?: number }

/** Runs from 0 to 1 again and again. Stopped, it keeps its value; started, it begins at 0. */
export function useLoopClock(running: boolean, { ms, rest, delay = 0 }: Loop): Clock {
  const clock = useSharedValue(rest)
  useEffect(() => {
    if (!running) return
    clock.set(0)
    clock.set(
      withDelay(delay, withRepeat(withTiming(1, { duration: ms, easing: Easing.linear }), -1)),
    )
    return () => cancelAnimation(clock)
  }, [running, ms, delay, clock])
  return clock
}

/** From one value at the loop's start to another in its middle, and back. */
export function swing(moment: number, from: number, to: number): number {
  'worklet'
  return to + (from - to) * Math.abs(2 * moment - 1)
}
