import { QueryClient } from '@tanstack/react-query'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { createQueryRead } from '@/lib/query/reads'
import type { BenchRow } from './run'

const QUERIES = 200
const ROUNDS = 20

/** What a screen pays for a value through the read contract, beside the query client alone. */
export default async function keyedRead(): Promise<BenchRow[]> {
  const signOut = bindAccessTokenProvider(() => null, 'anna', 'session', null)
  const client = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } })
  const options = Array.from({ length: QUERIES }, (_, index) => ({
    queryKey: ['word', index],
    queryFn: async () => index,
    staleTime: Infinity,
  }))

  const cases = [
    {
      name: 'cached value of a keyed read',
      ours: async () => {
        for (const each of options) await createQueryRead(each).get()
      },
      bare: async () => {
        for (const each of options) await client.query(each)
      },
    },
    {
      name: 'snapshot of a keyed read',
      ours: () => options.forEach((each) => createQueryRead(each).snapshot()),
      bare: () => options.forEach(({ queryKey }) => client.getQueryState(queryKey)),
    },
  ]
  const rows: BenchRow[] = []
  for (const { name, ours, bare } of cases) {
    rows.push({ name, unit: 'µs', ...(await compare(ours, bare)) })
  }
  signOut()
  return rows
}

type Run = () => unknown

/** Alternates between the two, so that whatever else the machine does falls on both. */
async function compare(ours: Run, bare: Run): Promise<{ ours: number; bare: number }> {
  await ours()
  await bare()
  const spent = { ours: 0, bare: 0 }
  for (let round = 0; round < ROUNDS; round += 1) {
    spent.ours += await timeOf(ours)
    spent.bare += await timeOf(bare)
  }
  const reads = QUERIES * ROUNDS
  return { ours: (spent.ours / reads) * 1000, bare: (spent.bare / reads) * 1000 }
}

async function timeOf(run: Run): Promise<number> {
  const start = performance.now()
  await run()
  return performance.now() - start
}
