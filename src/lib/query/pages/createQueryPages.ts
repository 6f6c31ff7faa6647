/*
 * Turns a source with a next cursor into a contract that can grow and refresh, by binding a
 * PagedQuery to its cache entry.
 */
import { refreshablePagesPolicy } from '@/lib/state/scopedContract'
import type { ReadCompleteness } from '../reads'
import { bindPages } from './bindPages'
import type { PagesContract, PageSource } from './pageContracts'
import { PagedQuery } from './PagedQuery'

/** The contract of a list that grows at its end. There is one for each query. */
export function createQueryPages<Page, Item, Cursor>(
  source: PageSource<Page, Cursor>,
  items: (page: Page) => readonly Item[],
  completeness: ReadCompleteness = 'unknown',
): PagesContract<Page, Item, Cursor> {
  const paged = new PagedQuery({ kind: 'pages', source, items, completeness })
  return bindPages<PagesContract<Page, Item, Cursor>, Page, Item, Cursor>(paged, {
    kind: 'pages',
    policy: refreshablePagesPolicy,
    moves: {
      next: (wait) => paged.step('forward', wait),
      // Carries no direction, so it rereads the pages held, and is refused with 'pages-busy' while
      // a next is running.
      refresh: (wait) => paged.fetch({}, wait),
    },
  })
}
