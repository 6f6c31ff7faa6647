import { appState } from '../app-state'
import type { Network, NetworkReport } from './contract'

/** How long a system can take, after a return, to report that the application has its network back. */
const RELEASE_MS = 1000

/**
 * From version 15 on, Android cuts off an application that was left, and reports that as a lost
 * connection. So no loss counts in the background, and on return the system is asked for its state.
 */
export function ignoreBackgroundLoss(system: Network): Network {
  const listeners = new Set<(report: NetworkReport) => void>()
  const publish = (report: NetworkReport) => {
    if (report.isConnected === false && appState.current() === 'background') return
    for (const listener of [...listeners]) listener(report)
  }
  let stop = () => {}
  return {
    current: system.current,
    subscribe(listener) {
      if (listeners.size === 0) stop = follow(system, publish)
      listeners.add(listener)
      return () => {
        if (listeners.delete(listener) && listeners.size === 0) stop()
      }
    },
  }
}

function follow(system: Network, publish: (report: NetworkReport) => void): () => void {
  /** Raised by whatever makes an earlier answer outdated. */
  let generation = 0
  const askOnReturn = async (): Promise<void> => {
    const own = (generation += 1)
    const report = await system.current().catch(() => undefined)
    // The application may still be cut off at this moment. Then a report follows when it no longer is.
    if (report?.isConnected === false) await new Promise((done) => setTimeout(done, RELEASE_MS))
    if (report && own === generation) publish(report)
  }
  const stops = [
    system.subscribe((report) => {
      generation += 1
      publish(report)
    }),
    appState.subscribe((state) => {
      if (state === 'active') void askOnReturn()
    }),
    () => void (generation += 1),
  ]
  return () => stops.forEach((stop) => stop())
}
