/** Two numbers for the same work, in the same run: how they compare holds on a slow machine too. */
export type BenchRow = {
  name: string
  ours: number
  /** A count may have nothing to be compared with. */
  bare?: number
  unit: 'ms' | 'µs' | 's' | '/s' | 'kB' | 'MB' | 'nodes' | 'videos' | 'frames' | 'components'
  /** What `bare` measures, if not the bare engine. */
  against?: string
  /** The most that it should be. */
  goal?: string
}

type Run = () => unknown
type TimedRun = () => Promise<number>

/** The fastest of several runs each, in milliseconds. */
export const compare = (ours: Run, bare: Run, rounds = 10) =>
  fastestInTurns(
    () => timeOf(ours),
    () => timeOf(bare),
    rounds,
  )

/**
 * For runs that tell their own time. Whatever else the machine does only ever adds to a run, and by
 * taking turns it falls on both.
 */
export async function fastestInTurns(ours: TimedRun, bare: TimedRun, rounds: number) {
  const fastest = { ours: Infinity, bare: Infinity }
  for (let round = 0; round < rounds; round += 1) {
    fastest.ours = Math.min(fastest.ours, await ours())
    fastest.bare = Math.min(fastest.bare, await bare())
  }
  return fastest
}

export async function timeOf(run: Run): Promise<number> {
  const start = performance.now()
  await run()
  return performance.now() - start
}
