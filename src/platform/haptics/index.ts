import {
  AndroidHaptics,
  ImpactFeedbackStyle,
  impactAsync,
  NotificationFeedbackType,
  notificationAsync,
  performAndroidHapticsAsync,
  selectionAsync,
} from 'expo-haptics'
import { Platform } from 'react-native'
import type { HapticPattern, Haptics } from './contract'

const android = Platform.OS === 'android'

export const haptics: Haptics = {
  apiLevel: () => (android ? Number(Platform.Version) : Infinity),
  play: (pattern) =>
    android ? performAndroidHapticsAsync(ANDROID_PATTERNS[pattern]) : NEAREST_ON_IOS[pattern](),
}

const ANDROID_PATTERNS = {
  KEYBOARD_TAP: AndroidHaptics.Keyboard_Tap,
  CLOCK_TICK: AndroidHaptics.Clock_Tick,
  SEGMENT_TICK: AndroidHaptics.Segment_Tick,
  CONTEXT_CLICK: AndroidHaptics.Context_Click,
  LONG_PRESS: AndroidHaptics.Long_Press,
  CONFIRM: AndroidHaptics.Confirm,
  REJECT: AndroidHaptics.Reject,
} satisfies Record<HapticPattern, AndroidHaptics>

const NEAREST_ON_IOS: Record<HapticPattern, () => Promise<void>> = {
  KEYBOARD_TAP: () => impactAsync(ImpactFeedbackStyle.Light),
  CLOCK_TICK: selectionAsync,
  SEGMENT_TICK: selectionAsync,
  CONTEXT_CLICK: () => impactAsync(ImpactFeedbackStyle.Medium),
  LONG_PRESS: () => impactAsync(ImpactFeedbackStyle.Heavy),
  CONFIRM: () => notificationAsync(NotificationFeedbackType.Success),
  REJECT: () => notificationAsync(NotificationFeedbackType.Error),
}
