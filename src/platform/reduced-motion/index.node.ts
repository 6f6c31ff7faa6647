import type { ReducedMotion } from './contract'

let reduced: boolean | 'unknown' = false
const listeners = new Set<(reduced: boolean) => void>()

export const reducedMotion: ReducedMotion = {
  async read() {
    if (reduced === 'unknown') throw new Error('Unknown')
    return reduced
  },
  subscribe(listener) {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  },
}

/** "unknown" makes the system's answer fail. */
export function simulateReducedMotion(next: boolean | 'unknown'): void {
  reduced = next
  if (next !== 'unknown') for (const listener of [...listeners]) listener(next)
}
