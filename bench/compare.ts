/** Two numbers for the same work, in the same run: how they compare holds on a slow machine too. */
export type BenchRow = { name: string; ours: number; bare: number; unit: 'ms' | 'µs' | 's' | '/s' }

type Run = () => unknown

/**
 * The fastest of several runs each, in milliseconds. Whatever else the machine does only ever adds
 * to a run, and by taking turns it falls on both.
 */
export async function compare(ours: Run, bare: Run, rounds = 10) {
  const fastest = { ours: Infinity, bare: Infinity }
  for (let round = 0; round < rounds; round += 1) {
    fastest.ours = Math.min(fastest.ours, await timeOf(ours))
    fastest.bare = Math.min(fastest.bare, await timeOf(bare))
  }
  return fastest
}

export async function timeOf(run: Run): Promise<number> {
  const start = performance.now()
  await run()
  return performance.now() - start
}
