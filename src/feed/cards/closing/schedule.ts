/** Runs each step so many milliseconds from now. Returns what cancels those that are still to come. */
export function schedule(steps: readonly (readonly [number, () => void])[]): () => void {
  const timers = steps.map(([afterMs, step]) => setTimeout(step, afterMs))
  return () => timers.forEach((timer) => clearTimeout(timer))
}
