import { captureFault } from '@/lib/telemetry/monitoring'

/** A set of listeners that may come and go while they are being called. */
export function createListeners<Args extends unknown[] = []>() {
  const listeners = new Set<(...args: Args) => void>()
  return {
    subscribe(listener: (...args: Args) => void): () => void {
      // Wrapped, so that one function subscribed twice is called twice and leaves one at a time.
      const entry = (...args: Args) => listener(...args)
      listeners.add(entry)
      return () => void listeners.delete(entry)
    },
    /** Never throws: a listener that fails is reported, and the others are still called. */
    notify(...args: Args): void {
      for (const listener of [...listeners]) {
        try {
          if (listeners.has(listener)) listener(...args)
        } catch (error) {
          captureFault({ domain: 'state', code: 'listener_failed', error })
        }
      }
    },
    get size() {
      return listeners.size
    },
  }
}
