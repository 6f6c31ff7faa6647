import { WorkOwner } from '@/lib/work/workScheduler'
import { runNextTask } from '@/platform/next-task'
import { type BenchRow, compare } from './compare.ts'

const JOBS = 10_000
const work = async () => {}

/** What the queue itself costs: jobs that do nothing, two at a time and each in a turn of its own. */
export default async function workScheduler(): Promise<BenchRow[]> {
  const ours = () => {
    const owner = new WorkOwner()
    return Promise.all(
      Array.from({ length: JOBS }, (_, job) => owner.run(`job ${job}`, 'current', work)),
    )
  }
  const bare = () => {
    const lanes = [Promise.resolve(), Promise.resolve()]
    const nextTurn = () => new Promise<void>((resolve) => runNextTask(resolve))
    return Promise.all(
      Array.from({ length: JOBS }, (_, job) => {
        lanes[job % 2] = lanes[job % 2]!.then(nextTurn).then(work)
        return lanes[job % 2]
      }),
    )
  }
  const name = `${JOBS} jobs through the work scheduler`
  return [{ name, unit: 'ms', ...(await compare(ours, bare)) }]
}
