import { useEffect, useState } from 'react'
import { cancelAnimation, Easing, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const CYCLE = { duration: nativeVisualTokens.vocabularyArtwork.cycleMs, easing: Easing.linear }

/**
 * The clock's whole part counts the finished cycles, and the rest is the moment in the running one.
 * It isn't set back between two cycles: that and the change of the words could miss each other by a frame.
 */
export function useStudyCycle(running: boolean) {
  const [count, setCount] = useState(0)
  const clock = useSharedValue(0)
  useEffect(() => {
    clock.set(count)
    if (!running) return
    clock.set(
      withTiming(count + 1, CYCLE, (finished) => {
        if (finished) scheduleOnRN(setCount, count + 1)
      }),
    )
    return () => cancelAnimation(clock)
  }, [running, count, clock])
  return { count, clock }
}
