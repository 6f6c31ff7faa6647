import { useSyncExternalStore } from 'react'
import {
  getNativeUpdateSnapshot,
  subscribeNativeUpdate,
  type NativeUpdateSnapshot,
} from './nativeUpdateStore'

export const useNativeUpdate = (): NativeUpdateSnapshot =>
  useSyncExternalStore(subscribeNativeUpdate, getNativeUpdateSnapshot, getNativeUpdateSnapshot)
