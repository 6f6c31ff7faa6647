import type { Network, NetworkReport } from './contract'

function current(): NetworkReport {
  const online = navigator.onLine
  return { type: online ? 'UNKNOWN' : 'NONE', isConnected: online, isInternetReachable: online }
}

export const network: Network = {
  current: async () => current(),
  subscribe(listener) {
    const report = () => listener(current())
    window.addEventListener('online', report)
    window.addEventListener('offline', report)
    return () => {
      window.removeEventListener('online', report)
      window.removeEventListener('offline', report)
    }
  },
}
