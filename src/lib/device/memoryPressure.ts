import { useSyncExternalStore } from 'react'
import { createListeners } from '@/lib/state/listeners'
import { appState } from '@/platform/app-state'

let warnings = 0
let stopListening: (() => void) | undefined
const listeners = createListeners()

/** Called at each warning that memory runs short. The system is only asked while somebody listens. */
export function subscribeToMemoryPressure(listener: () => void): () => void {
  const unsubscribe = listeners.subscribe(listener)
  stopListening ??= appState.subscribeMemoryWarning(() => {
    warnings += 1
    listeners.notify()
  })
  return () => {
    unsubscribe()
    if (listeners.size > 0) return
    stopListening?.()
    stopListening = undefined
  }
}

/** The warnings so far. Draws the screen again at each one. */
export function useMemoryPressure(): number {
  return useSyncExternalStore(subscribeToMemoryPressure, countWarnings, countWarnings)
}

const countWarnings = () => warnings
