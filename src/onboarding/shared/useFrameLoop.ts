import { useEffect, useEffectEvent } from 'react'
import { startFrameLoop } from '@/lib/startFrameLoop'

/**
 * Calls `onFrame` on every display frame with the milliseconds since the loop began.
 * Another `restartKey` begins it anew. Keep what it sets in a small component: that is drawn every frame.
 */
export function useFrameLoop(
  running: boolean,
  onFrame: (elapsedMs: number) => void,
  restartKey?: unknown,
): void {
  const tell = useEffectEvent(onFrame)
  useEffect(() => {
    if (!running) return
    return startFrameLoop(({ elapsedMs }) => {
      tell(elapsedMs)
      return true
    })
  }, [running, restartKey])
}
