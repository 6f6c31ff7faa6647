import type { Animated } from 'react-native'
import { reducedMotion } from '@/platform/reduced-motion'

/** Asks the system first; one that can't tell counts as wanting less movement. Returns the stop. */
export function playUnlessReduced(
  animation: Animated.CompositeAnimation,
  instead?: () => void,
): () => void {
  let isStopped = false
  const decide = (reduced: boolean) => {
    if (isStopped) return
    if (reduced) instead?.()
    else animation.start()
  }
  reducedMotion.read().then(decide, () => decide(true))
  return () => {
    isStopped = true
    animation.stop()
  }
}
