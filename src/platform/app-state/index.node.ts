import type { AppState } from './contract'

let state = 'active'
const listeners = new Set<(state: string) => void>()
const memoryListeners = new Set<() => void>()

export const appState: AppState = {
  current: () => state,
  subscribe(listener) {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
  subscribeMemoryWarning(listener) {
    memoryListeners.add(listener)
    return () => void memoryListeners.delete(listener)
  },
}

export function simulateAppState(next: string): void {
  state = next
  for (const listener of [...listeners]) listener(next)
}

/** Tells whether anybody listened. */
export function simulateMemoryWarning(): boolean {
  for (const listener of [...memoryListeners]) listener()
  return memoryListeners.size > 0
}
