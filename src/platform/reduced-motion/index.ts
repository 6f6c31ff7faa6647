import { AccessibilityInfo } from 'react-native'
import type { ReducedMotion } from './contract'

export const reducedMotion: ReducedMotion = {
  read: () => AccessibilityInfo.isReduceMotionEnabled(),
  subscribe(listener) {
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', listener)
    return () => subscription.remove()
  },
}
