import { AccessibilityInfo } from 'react-native'
import type { ScreenReader } from './contract'

export const screenReader: ScreenReader = {
  announce(text) {
    if (process.env.EXPO_OS !== 'ios') return
    // Queued, or it would be lost when the pressed control is still being read.
    AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true })
  },
}
