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
    notify(...args: Args): void {
      for (const listener of [...listeners]) listener(...args)
    },
    get size() {
      return listeners.size
    },
  }
}
