/*
 * Builds a paged query that reads when its owner pulls with an input. The input travels in the
 * fetch's meta: pull hands it to step, the library keeps it in the query's state, and the query
 * function takes it out again for the read. With a priority, that read waits its turn as a
 * scheduled job.
 */
import type { QueryKey } from '@tanstack/react-query'
import { queryGuard, queryOwner } from '@/lib/query/accountSession'
import { pullPolicy } from '@/lib/state/scopedContract'
import { WorkOwner, type WorkPriority } from '@/lib/work/workScheduler'
import { bindPages } from './bindPages'
import type { PageSource, PullPagesContract } from './pageContracts'
import { PagedQuery, type PageFetch } from './PagedQuery'
import { pageFault } from './pageFault'

export type PullPagesConfig<Page, Item, Input, Cursor> = {
  initialCursor: Cursor
  nextCursor(page: Page): Cursor | null | undefined
  maxPages?: number
  items(page: Page): readonly Item[]
  read(input: Input, cursor: Cursor, signal: AbortSignal): Promise<Page>
  /** With it, reads take their turn on the work scheduler. */
  priority?(input: Input): WorkPriority
}

/** The contract of a stream whose pages can be read only with an input from its owner. */
export function createPullPages<Page, Item, Input, Cursor>(
  key: QueryKey,
  config: PullPagesConfig<Page, Item, Input, Cursor>,
): PullPagesContract<Page, Item, Input, Cursor> {
  const work = new WorkOwner()
  const read = (input: Input, cursor: Cursor, signal: AbortSignal): Promise<Page> => {
    queryGuard(signal)()
    if (!config.priority) return config.read(input, cursor, signal)
    // Ties the query's abort to the scheduled job, also while it still waits. The read itself gets
    // a signal that fires for either of the two.
    const cancel = () => work.cancel('page')
    signal.addEventListener('abort', cancel)
    return work
      .run('page', config.priority(input), (job) =>
        config.read(input, cursor, AbortSignal.any([signal, job])),
      )
      .finally(() => signal.removeEventListener('abort', cancel))
  }

  // These settings switch off the library's own occasions to fetch, such as mount, focus and
  // reconnect. With a gcTime of 0 the entry goes soon after its last observer, and the position
  // with it.
  const source: PageSource<Page, Cursor> = {
    queryKey: ['state-pages', ...queryOwner(), ...key],
    initialPageParam: config.initialCursor,
    getNextPageParam: (page) => config.nextCursor(page),
    maxPages: config.maxPages,
    enabled: false,
    retry: false,
    networkMode: 'always',
    staleTime: Infinity,
    gcTime: 0,
    refetchOnReconnect: false,
    refetchOnWindowFocus: false,
    refetchOnMount: false,
    queryFn({ client, queryKey, pageParam, signal }) {
      // The library stores the meta before it calls this function. A fetch started without a pull
      // finds none and fails.
      const { pull }: PageFetch = client.getQueryState(queryKey)?.fetchMeta ?? {}
      if (!pull) throw pageFault('pull-input-required')
      return read(pull.input as Input, pageParam as Cursor, signal)
    },
  }
  const paged = new PagedQuery({ kind: 'pull', source, items: config.items, completeness: 'local' })
  return bindPages<PullPagesContract<Page, Item, Input, Cursor>, Page, Item, Cursor>(paged, {
    kind: 'pull',
    policy: pullPolicy,
    moves: {
      // Wrapped in an object, so that even an undefined input counts as a pull.
      pull: (input, wait) => paged.step('forward', wait, { input }),
      // Being exact, it leaves alone other queries whose keys merely begin with this one.
      cancelPending: () =>
        void paged.client.cancelQueries({ queryKey: source.queryKey, exact: true }),
    },
  })
}
