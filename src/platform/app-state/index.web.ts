import type { AppState } from './contract'

const current = () => (document.visibilityState === 'visible' ? 'active' : 'background')

export const appState: AppState = {
  current,
  subscribe(listener) {
    const report = () => listener(current())
    document.addEventListener('visibilitychange', report)
    return () => document.removeEventListener('visibilitychange', report)
  },
  // Browsers free memory without asking.
  subscribeMemoryWarning: () => () => {},
}
