/** The same numbers from 0 to 1 at every run, so that a failure can be seen again. */
export function createRandom(seed: number): () => number {
  // Mixed first: from seeds side by side this generator would give numbers side by side.
  let state = mixed(seed)
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0
    return state / 2 ** 32
  }
}

function mixed(seed: number): number {
  const half = Math.imul(seed ^ (seed >>> 16), 0x85ebca6b)
  const whole = Math.imul(half ^ (half >>> 13), 0xc2b2ae35)
  return whole ^ (whole >>> 16)
}
