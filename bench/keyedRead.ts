/*
 * Compares reads made through createQueryRead with the same queries on a bare QueryClient, once
 * for awaited values and once for synchronous snapshots.
 */
import { QueryClient } from '@tanstack/react-query'
import { bindAccessTokenProvider } from '@/lib/http/accessTokens'
import { createQueryRead } from '@/lib/query/reads'
import { type BenchRow, compare } from './compare.ts'

const QUERIES = 200

/** What a screen pays for a value through the read contract, beside the query client alone. */
export default async function keyedRead(): Promise<BenchRow[]> {
  // Binds an account for the time of the measurement; the function returned undoes it at the end.
  const signOut = bindAccessTokenProvider(() => null, 'anna', 'session', null)
  const client = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } })
  const options = Array.from({ length: QUERIES }, (_, index) => ({
    queryKey: ['word', index],
    queryFn: async () => index,
    staleTime: Infinity,
  }))

  // Order matters: the first case fills the cache of the bare client, where the second then looks
  // up its states.
  const cases = [
    {
      name: 'cached value of a keyed read',
      ours: async () => {
        for (const each of options) await createQueryRead(each).get()
      },
      // Only the first round runs the query functions. Later ones find values that never go stale,
      // and the fastest round is what counts.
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
    const times = await compare(ours, bare, 50)
    // From milliseconds for all 200 queries to microseconds for one: 2 ms become 10 µs.
    const each = (ms: number) => (ms / QUERIES) * 1000
    rows.push({ name, unit: 'µs', ours: each(times.ours), bare: each(times.bare) })
  }
  signOut()
  return rows
}
