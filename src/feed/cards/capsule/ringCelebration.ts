import type { FeedTransition } from '../FeedTaskCapsule'

export type RingCelebration = 'goal' | 'over goal' | 'advance'

/** How the ring celebrates a step. One that isn't new, or doesn't lead up to the count, gets nothing. */
export function ringCelebration(
  { seq, from, to, kind }: FeedTransition,
  ring: { seenSeq: number; current: number; total: number },
): RingCelebration | null {
  if (seq <= ring.seenSeq || to !== ring.current || to <= from) return null
  if (kind === 'goal' || (from < ring.total && to >= ring.total)) return 'goal'
  return from >= ring.total ? 'over goal' : 'advance'
}
