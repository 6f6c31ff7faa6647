/** Counts who still needs what, so that a cache can spare it. */
export function createRetainCounts() {
  const counts = new Map<string, number>()
  return {
    has: (key: string) => counts.has(key),
    keys: () => counts.keys(),
    /** Returns the release, which acts once. */
    retain(keys: Iterable<string>): () => void {
      const held = new Set(keys)
      for (const key of held) counts.set(key, (counts.get(key) ?? 0) + 1)
      return () => {
        for (const key of held) {
          const left = counts.get(key)! - 1
          if (left > 0) counts.set(key, left)
          else counts.delete(key)
        }
        held.clear()
      }
    },
  }
}
