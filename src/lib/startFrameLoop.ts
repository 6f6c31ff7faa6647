export type Frame = { elapsedMs: number; deltaMs: number }

/** Calls `draw` on every display frame, until it is stopped or `draw` returns false. */
export function startFrameLoop(draw: (frame: Frame) => boolean): () => void {
  const start = performance.now()
  let last = start
  let stopped = false
  let request = requestAnimationFrame(function next(timestamp) {
    // The frame in which the loop was started may have begun before it.
    const now = Math.max(timestamp, last)
    const frame = { elapsedMs: now - start, deltaMs: now - last }
    last = now
    if (draw(frame) && !stopped) request = requestAnimationFrame(next)
  })
  return () => {
    stopped = true
    cancelAnimationFrame(request)
  }
}
