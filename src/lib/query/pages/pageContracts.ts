import type { InfiniteData, InfiniteQueryObserverOptions, QueryKey } from '@tanstack/react-query'
import type { ContractFault } from '@/lib/errors/contractFault'
import type { WaitOptions } from '@/lib/state/operationWait'
import type { Stop } from '@/lib/state/stateScope'
import type { ReadSnapshot } from '../reads'

/** A paged query. What it shows is what its source gave: nothing selected, nothing made up. */
export type PageSource<Page, Cursor> = Omit<
  InfiniteQueryObserverOptions<Page, Error, InfiniteData<Page, Cursor>, QueryKey, Cursor>,
  'select' | 'placeholderData' | 'initialData'
>

export type AdaptedPage<Page, Item, Cursor = unknown> = Readonly<{
  items: readonly Item[]
  nextCursor: Cursor | null
  /** The page as its source gave it. */
  detail: Page
  /** Only windows have it. */
  previousCursor?: Cursor | null
}>

export type PageEdge = 'available' | 'end' | 'unknown'

export type PagesSnapshot<Page, Item, Cursor = unknown> = ReadSnapshot<
  readonly AdaptedPage<Page, Item, Cursor>[]
> &
  Readonly<{
    next: PageEdge
    loadingNext: boolean
    nextError: ContractFault | null
    /** When the data arrived, as an ISO text. */
    observedAt: string | null
  }>

export type PageWindowSnapshot<Page, Item, Cursor = unknown> = PagesSnapshot<Page, Item, Cursor> &
  Readonly<{ previous: PageEdge; loadingPrevious: boolean; previousError: ContractFault | null }>

type Paged<Snapshot> = {
  /** The same object for as long as nothing changed. */
  snapshot(): Snapshot
  subscribe(listener: () => void): Stop
  /** Drops the pages. Whoever shows them gets the first one again. */
  reset(): void
}

type Moves<Page, Item, Cursor> = {
  /** The new last page, or null at the end. */
  next(wait?: WaitOptions): Promise<AdaptedPage<Page, Item, Cursor> | null>
  /** Reads the pages that are held again, or the first one when there is none. */
  refresh(wait?: WaitOptions): Promise<readonly AdaptedPage<Page, Item, Cursor>[]>
}

/** A list that grows at its end. */
export type PagesContract<Page, Item, Cursor = unknown> = Readonly<
  Paged<PagesSnapshot<Page, Item, Cursor>> & Moves<Page, Item, Cursor>
>

/** A part of a list that moves in both directions. */
export type PageWindowContract<Page, Item, Cursor = unknown> = Readonly<
  Paged<PageWindowSnapshot<Page, Item, Cursor>> &
    Moves<Page, Item, Cursor> & {
      /** The new first page, or null at the start. */
      previous(wait?: WaitOptions): Promise<AdaptedPage<Page, Item, Cursor> | null>
    }
>

/** A stream that loads only when its owner pulls. Its position is kept while somebody subscribes. */
export type PullPagesContract<Page, Item, Input, Cursor = unknown> = Readonly<
  Paged<PagesSnapshot<Page, Item, Cursor>> & {
    /** The new last page, or null at the end. The same input object joins a pull that is running. */
    pull(input: Input, wait?: WaitOptions): Promise<AdaptedPage<Page, Item, Cursor> | null>
    cancelPending(): void
  }
>
