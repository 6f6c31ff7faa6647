/** A longer gap between two ticks means that the application was suspended. */
export const LISTENING_GAP_MS = 2000

export function listeningIncrement(gapMs: number): number {
  return gapMs > 0 && gapMs <= LISTENING_GAP_MS ? Math.floor(gapMs) : 0
}
