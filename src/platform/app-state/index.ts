import { AppState as NativeAppState } from 'react-native'
import type { AppState } from './contract'

export const appState: AppState = {
  current: () => NativeAppState.currentState ?? 'unknown',
  subscribe(listener) {
    const subscription = NativeAppState.addEventListener('change', listener)
    return () => subscription.remove()
  },
  subscribeMemoryWarning(listener) {
    const subscription = NativeAppState.addEventListener('memoryWarning', () => listener())
    return () => subscription.remove()
  },
}
