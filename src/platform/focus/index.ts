import { AccessibilityInfo, type HostInstance } from 'react-native'
import type { Focus } from './contract'

/** A phone does this by itself, but for windows that are drawn within one of its own. */
export const focus: Focus = {
  noteOpening: () => () => {},
  enterWindow(view, keys) {
    if (keys) AccessibilityInfo.sendAccessibilityEvent(view as HostInstance, 'focus')
    return () => {}
  },
  goOnIn() {},
}
