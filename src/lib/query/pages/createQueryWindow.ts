/*
 * Makes the contract of a list that moves both ways, and keeps a binding beside it for hooks that
 * observe the query themselves. The binding is stored under the contract that bindPages returns,
 * so opening the same query again finds the first one. The retention key goes into the query's
 * meta as well, where another window can compare it.
 */
import {
  hashKey,
  type DefaultedQueryObserverOptions,
  type InfiniteData,
  type QueryClient,
  type QueryKey,
} from '@tanstack/react-query'
import { queryOwner } from '@/lib/query/accountSession'
import { windowPolicy } from '@/lib/state/scopedContract'
import { passes } from '@/lib/state/stateScope'
import type { ReadCompleteness } from '../reads'
import { bindPages } from './bindPages'
import type { AdaptedPage, PageSource, PageWindowContract } from './pageContracts'
import { PagedQuery } from './PagedQuery'
import { pageFault } from './pageFault'

/** What a screen's hook needs to watch a window with an observer of its own. */
export type PageWindowBinding<Page, Item, Cursor> = Readonly<{
  client: QueryClient
  active(): boolean
  /** Another query's pages may stand in while its meta `statePagesRetention` equals this. */
  retentionKey: string | undefined
  options: DefaultedQueryObserverOptions<InfiniteData<Page, Cursor>>
  adapt(data: InfiniteData<Page, Cursor>): readonly AdaptedPage<Page, Item, Cursor>[]
}>

const bindings = new WeakMap<object, { retentionKey: string | undefined }>()

/** The contract of a list that is read from the middle, in both directions. One for each query. */
export function createQueryWindow<Page, Item, Cursor>(
  definition: PageSource<Page, Cursor>,
  items: (page: Page) => readonly Item[],
  completeness: ReadCompleteness = 'unknown',
  options: { retentionKey?: QueryKey } = {},
): PageWindowContract<Page, Item, Cursor> {
  // PagedQuery checks just the next cursor. Without this check a missing function would give null,
  // and the list would seem to have reached its start.
  if (typeof definition.getPreviousPageParam !== 'function') {
    throw pageFault('missing-previous-cursor')
  }
  // The owner is part of the hash, so equal keys of different owners don't match. Without a key it
  // stays undefined.
  const retentionKey = options.retentionKey && hashKey([...queryOwner(), ...options.retentionKey])
  const source = { ...definition, meta: { ...definition.meta, statePagesRetention: retentionKey } }
  const paged = new PagedQuery({ kind: 'window', source, items, completeness })
  const window = bindPages<PageWindowContract<Page, Item, Cursor>, Page, Item, Cursor>(paged, {
    kind: 'window',
    policy: windowPolicy,
    moves: {
      next: (wait) => paged.step('forward', wait),
      previous: (wait) => paged.step('backward', wait),
      refresh: (wait) => paged.fetch({}, wait),
    },
  })

  // The contract may come from an earlier call, and then its binding stays too. Opened with ['a']
  // and later with ['b'], the same query throws here.
  const known = bindings.get(window)
  if (known && known.retentionKey !== retentionKey) throw pageFault('page-view-conflict')
  if (known) return window
  const binding: PageWindowBinding<Page, Item, Cursor> = Object.freeze({
    client: paged.client,
    // Asks the guard anew at each call, since the session can end after the binding is frozen.
    active: () => passes(paged.assertCurrent),
    retentionKey,
    options: paged.options,
    adapt: paged.adapt,
  })
  bindings.set(window, binding)
  return window
}

export function pageWindowBinding<Page, Item, Cursor>(
  window: PageWindowContract<Page, Item, Cursor>,
): PageWindowBinding<Page, Item, Cursor> {
  // Contracts that createQueryWindow didn't make have no binding and are refused.
  const binding = bindings.get(window)
  if (!binding) throw pageFault('invalid-page-window')
  return binding as PageWindowBinding<Page, Item, Cursor>
}
