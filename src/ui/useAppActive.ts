import { useSyncExternalStore } from 'react'
import { appState } from '@/platform/app-state'

const isActive = () => appState.current() === 'active'

/** Whether the learner sees the application right now. */
export const useAppActive = (): boolean =>
  useSyncExternalStore(appState.subscribe, isActive, isActive)
