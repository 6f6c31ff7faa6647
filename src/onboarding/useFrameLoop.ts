import { useEffect, useEffectEvent } from 'react'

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
    const start = Date.now()
    let isStopped = false
    let request = requestAnimationFrame(function frame() {
      if (isStopped) return // a frame may be on its way when it is cancelled
      request = requestAnimationFrame(frame)
      tell(Date.now() - start)
    })
    return () => {
      isStopped = true
      cancelAnimationFrame(request)
    }
  }, [running, restartKey])
}
