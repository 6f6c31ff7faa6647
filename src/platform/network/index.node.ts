import type { NetworkReport } from './contract'
import { ignoreBackgroundLoss } from './ignoreBackgroundLoss'

let report: NetworkReport = { type: 'WIFI', isConnected: true, isInternetReachable: true }
const listeners = new Set<(report: NetworkReport) => void>()

export const network = ignoreBackgroundLoss({
  current: async () => report,
  subscribe(listener) {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
})

export function simulateNetwork(next: NetworkReport): void {
  report = next
  for (const listener of [...listeners]) listener(next)
}
