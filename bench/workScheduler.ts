import { WorkOwner } from '@/lib/work/workScheduler'
import type { BenchRow } from './run'

const JOBS = 10_000

/** What the queue itself costs: jobs that do nothing, through the scheduler and without it. */
export default async function workScheduler(): Promise<BenchRow[]> {
  const work = async () => {}
  const bare = await timeOf(async () => {
    for (let job = 0; job < JOBS; job += 1) await work()
  })
  const owner = new WorkOwner()
  const ours = await timeOf(() =>
    Promise.all(Array.from({ length: JOBS }, (_, job) => owner.run(`job ${job}`, 'current', work))),
  )
  return [{ name: `${JOBS} jobs through the work scheduler`, ours, bare, unit: 'ms' }]
}

async function timeOf(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await run()
  return performance.now() - start
}
