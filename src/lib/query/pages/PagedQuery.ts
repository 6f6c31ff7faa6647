/*
 * Reads, extends and resets the cache entry of one infinite query for the contracts built on it.
 * Construction checks the source and wraps its query function, so that a page is validated before
 * the library stores it. A step looks at the edge in the snapshot and then goes through the shared
 * fetch, which joins or refuses a running one. Snapshots and fetch results both take their pages
 * from one adapting cache, so the same data gives the same objects. The session guard runs before
 * work and again after waiting, because the session can end in between.
 */
import type {
  DefaultedQueryObserverOptions,
  InfiniteData,
  Query,
  QueryClient,
  QueryFunctionContext,
  QueryKey,
  QueryState,
} from '@tanstack/react-query'
import { contractError, ContractError } from '@/lib/errors/contractFault'
import { getSessionQueryClient, queryGuard } from '@/lib/query/accountSession'
import { validateWait, waitForOperation, type WaitOptions } from '@/lib/state/operationWait'
import { passes, type Stop } from '@/lib/state/stateScope'
import { observeQuery } from '../observeQuery'
import { closedQueryFault, queryCompletion, queryFailure, type ReadCompleteness } from '../reads'
import { describePages } from './describePages'
import type { AdaptedPage, PageSource, PagesSnapshot } from './pageContracts'
import { pageFault } from './pageFault'

export type PagesKind = 'pages' | 'window' | 'pull'
export type Direction = 'forward' | 'backward'
/** What a fetch was started with. It stays in the query's state until the next one. */
export type PageFetch = { fetchMore?: { direction: Direction }; pull?: { input: unknown } }

type Pages<Page, Cursor> = InfiniteData<Page, Cursor>
type Definition<Page, Item, Cursor> = {
  kind: PagesKind
  source: PageSource<Page, Cursor>
  items: (page: Page) => readonly Item[]
  completeness: ReadCompleteness
}

/** What the three kinds of paged contracts share: one cache entry, its snapshot, and the moves. */
export class PagedQuery<Page, Item, Cursor> {
  /**
   * Fixed at construction. When the session gets another client, this one stays and assertCurrent
   * starts to throw.
   */
  readonly client: QueryClient = getSessionQueryClient()
  /** The source, with the checks around its query function. */
  readonly options: DefaultedQueryObserverOptions<Pages<Page, Cursor>>
  readonly #definition: Definition<Page, Item, Cursor>
  readonly #assertOwner = queryGuard()
  /**
   * Keyed by the data object of the query, so new data is adapted afresh and old results go when
   * their data does.
   */
  readonly #adapted = new WeakMap<object, readonly AdaptedPage<Page, Item, Cursor>[]>()
  /**
   * The last snapshot with the three values it was made from: query state, active and stale.
   */
  #last: { from: readonly unknown[]; snapshot: PagesSnapshot<Page, Item, Cursor> } | undefined

  constructor(definition: Definition<Page, Item, Cursor>) {
    const { source } = definition
    const { queryFn } = source
    if (typeof queryFn !== 'function' || typeof source.getNextPageParam !== 'function') {
      throw pageFault('invalid-pages')
    }
    // PageSource leaves these names out of its type, so Reflect.get is what finds them on a source
    // that carries them all the same.
    const projections = ['select', 'placeholderData', 'initialData']
    if (projections.some((name) => Reflect.get(source, name) !== undefined)) {
      throw pageFault('invalid-pages-projection')
    }
    this.#definition = definition
    const checked = {
      ...source,
      // The library calls this for one page at a time. The second guard keeps a page that arrives
      // after the session's end from being stored.
      queryFn: async (context: QueryFunctionContext<QueryKey, Cursor>) => {
        this.assertCurrent()
        const page = await queryFn(context)
        this.assertCurrent()
        // Called for its throw alone. A page without an item array rejects the fetch here, and the
        // pages already held stay as they were.
        this.#itemsOf(page)
        return page
      },
    }
    // The library types the options of a paged query by its page, and its cache entry by all pages.
    const options: unknown = this.client.defaultQueryOptions({ ...checked, _type: 'infinite' })
    this.options = options as typeof this.options
  }

  readonly assertCurrent = (): void => {
    this.#assertOwner()
    if (this.client !== getSessionQueryClient()) throw new ContractError(closedQueryFault)
  }

  /** The cache entry, made anew when it has been dropped. */
  entry(): Query<Pages<Page, Cursor>> {
    return this.client.getQueryCache().build(this.client, this.options)
  }

  readonly adapt = (data: Pages<Page, Cursor>): readonly AdaptedPage<Page, Item, Cursor>[] => {
    let pages = this.#adapted.get(data)
    if (!pages) {
      // Runs the source's cursor functions and the item mapper, so it can throw. In that case
      // nothing is remembered for this data.
      pages = Object.freeze(data.pages.map((_, index) => this.#adaptPage(data, index)))
      this.#adapted.set(data, pages)
    }
    return pages
  }

  readonly snapshot = (): PagesSnapshot<Page, Item, Cursor> => {
    const active = passes(this.assertCurrent)
    // Looks the entry up without building one, so taking a snapshot doesn't bring a dropped query
    // back.
    const query = this.client.getQueryCache().get<Pages<Page, Cursor>>(this.options.queryHash)
    const stale = !query || query.isStaleByTime(this.options.staleTime as number)
    const from = [query?.state, active, stale]
    // The library replaces the state object on a change, so comparing by identity is enough.
    // Without this reuse, useSyncExternalStore would see a new value at each check.
    if (this.#last?.from.every((part, index) => part === from[index])) return this.#last.snapshot
    const { kind, completeness } = this.#definition
    const snapshot = describePages({
      state: active ? query?.state : undefined,
      adapt: this.adapt,
      isWindow: kind === 'window',
      active,
      stale,
      completeness,
    })
    this.#last = { from, snapshot }
    return snapshot
  }

  readonly subscribe = (listener: () => void): Stop => observeQuery(this, listener, 'pages')

  readonly reset = (): void => {
    this.assertCurrent()
    const query = this.entry()
    query.reset()
    // The session may have ended by the time this runs, hence the second check. An entry whose
    // observers are all disabled, like that of a pull stream, isn't active and stays empty.
    queueMicrotask(() => {
      // Its observers see a failure in the query's state.
      if (passes(this.assertCurrent) && query.isActive()) query.fetch().catch(() => {})
    })
  }

  /** One page further in this direction. Null when the list ends there. */
  async step(
    direction: Direction,
    wait?: WaitOptions,
    pull?: PageFetch['pull'],
  ): Promise<AdaptedPage<Page, Item, Cursor> | null> {
    validateWait(wait)
    // Only a window's snapshot has 'previous', hence Reflect.get. An 'unknown' edge goes on to
    // fetch, which reads the first page when there is none.
    const edge = Reflect.get(this.snapshot(), direction === 'forward' ? 'next' : 'previous')
    if (edge === 'end') return null
    const pages = await this.fetch({ fetchMore: { direction }, pull }, wait)
    return pages.at(direction === 'forward' ? -1 : 0) ?? null
  }

  /** Joins a fetch of the same kind, refuses any other, and never cancels one. */
  async fetch(
    wanted: PageFetch,
    wait?: WaitOptions,
  ): Promise<readonly AdaptedPage<Page, Item, Cursor>[]> {
    validateWait(wait)
    this.assertCurrent()
    const query = this.entry()
    // Pages that were only restored have no cursor to go on from: they are read again.
    const meta = isFetched(query.state) ? wanted : { pull: wanted.pull }
    // The library hands a second caller the running promise and ignores its meta, so a different
    // wish has to be refused before query.fetch.
    if (query.state.fetchStatus !== 'idle') refuseOther(query.state.fetchMeta ?? {}, meta)
    try {
      const fetching = queryCompletion(query, query.fetch(this.options, { meta }))
      const data: Pages<Page, Cursor> | undefined = await waitForOperation(fetching, wait)
      this.assertCurrent()
      if (!data) throw pageFault('missing-page')
      return this.adapt(data)
    } catch (error) {
      // An ended session takes precedence over whatever error the fetch itself gave.
      throw passes(this.assertCurrent) ? queryFailure(error) : new ContractError(closedQueryFault)
    }
  }

  #adaptPage({ pages, pageParams }: Pages<Page, Cursor>, index: number) {
    const { kind, source } = this.#definition
    // The argument order of the library's cursor functions. Each page takes the place of the edge
    // page, so inner pages get cursors too.
    const place = [pages[index]!, pages, pageParams[index]!, pageParams] as const
    return Object.freeze({
      items: this.#itemsOf(place[0]),
      nextCursor: source.getNextPageParam(...place) ?? null,
      detail: place[0],
      ...(kind === 'window' && { previousCursor: source.getPreviousPageParam?.(...place) ?? null }),
    })
  }

  #itemsOf(page: Page): readonly Item[] {
    try {
      const items = this.#definition.items(page)
      if (!Array.isArray(items)) throw new Error('A page must contain an item array.')
      return items
    } catch (error) {
      throw contractError(error, {
        code: 'invalid-page-items',
        category: 'validation',
        recovery: 'retry',
      })
    }
  }
}

/**
 * An update time of 0 marks data that was not fetched here. The fetch then goes without a
 * direction.
 */
const isFetched = ({ data, dataUpdatedAt }: QueryState): boolean =>
  data !== undefined && dataUpdatedAt !== 0

function refuseOther(running: PageFetch, wanted: PageFetch): void {
  // Inputs are compared by identity, so an equal but separate object is refused. This comes first,
  // so that a second input gets 'pull-busy' even where the directions differ too.
  if (wanted.pull && running.pull?.input !== wanted.pull.input) throw pageFault('pull-busy')
  if (running.fetchMore?.direction !== wanted.fetchMore?.direction) throw pageFault('pages-busy')
}
