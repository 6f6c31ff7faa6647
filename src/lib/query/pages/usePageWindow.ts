/*
 * Connects a window contract to a React component. Subscribing goes through an observer on the
 * window's own query, which may fetch or just listen, while the values come from the contract's
 * snapshot. While a new window has neither data nor error, the pages of the window shown before
 * can stand in as a preview.
 */
import type { InfiniteData } from '@tanstack/react-query'
import { useCallback, useMemo, useState, useSyncExternalStore } from 'react'
import { errorText } from '@/lib/errors/errorText'
import { scopeOf } from '@/lib/state/scopedContract'
import { debugFail } from '@/lib/telemetry/debugLog'
import { observeQuery } from '../observeQuery'
import { pageWindowBinding } from './createQueryWindow'
import type { AdaptedPage, PageWindowContract, PageWindowSnapshot } from './pageContracts'

export type PageWindowState<Page, Item, Cursor> = PageWindowSnapshot<Page, Item, Cursor> & {
  /** The pages of the list before, while they stand in for this one. */
  preview: Readonly<{ value: readonly AdaptedPage<Page, Item, Cursor>[] }> | null
}

type Options = {
  /** Whether the screen follows the window. */
  active?: boolean
  /** Whether following it may also fetch. */
  load?: boolean
  /** Shows the last list with the same retention key until this one has arrived. */
  retainPrevious?: boolean
}

export function usePageWindow<Page, Item, Cursor>(
  window: PageWindowContract<Page, Item, Cursor>,
  { active = true, load = active, retainPrevious = false }: Options = {},
): PageWindowState<Page, Item, Cursor> {
  // Memoised because useSyncExternalStore subscribes again whenever it gets another function.
  const subscribe = useCallback(
    (listener: () => void) => (active ? follow(window, listener, load) : () => {}),
    [window, active, load],
  )
  const snapshot = useSyncExternalStore(subscribe, window.snapshot)
  const [lastShown, setLastShown] = useState(window)
  // Setting state during render is fine here: the next pass finds both equal and stops. A window
  // without data leaves the earlier one in place, which is what a preview needs.
  if (snapshot.data && lastShown !== window) setLastShown(window)

  const isWaiting = snapshot.data === null && snapshot.error === null
  const pages = retainPrevious && isWaiting ? previewOf(lastShown, window) : undefined
  // Keeps the result the same object while snapshot and pages are. The pages qualify because adapt
  // returns the same array for the same data.
  return useMemo(
    () => ({ ...snapshot, preview: pages ? { value: pages } : null }),
    [snapshot, pages],
  )
}

function follow<Page, Item, Cursor>(
  window: PageWindowContract<Page, Item, Cursor>,
  listener: () => void,
  load: boolean,
): () => void {
  const { client, options } = pageWindowBinding(window)
  const scope = scopeOf(window)
  // Disabled options still report changes that others cause in the entry, but don't start a fetch.
  const observed = {
    client,
    options: load ? options : { ...options, enabled: false },
    assertCurrent: () => scope.assertCurrent(),
  }
  return scope.subscribe((notify) => observeQuery(observed, notify, 'pages'), listener)
}

function previewOf<Page, Item, Cursor>(
  previous: PageWindowContract<Page, Item, Cursor>,
  window: PageWindowContract<Page, Item, Cursor>,
): readonly AdaptedPage<Page, Item, Cursor>[] | undefined {
  // The new window's client and adapt are used on the other query's data. Pages held by another
  // session's client are therefore not found.
  const { client, active, retentionKey, adapt } = pageWindowBinding(window)
  const { queryKey, meta } = pageWindowBinding(previous).options
  // Two windows without a key would match as undefined, so a missing key is ruled out first.
  if (!retentionKey || meta?.statePagesRetention !== retentionKey || !active()) return undefined
  try {
    const data = client.getQueryData<InfiniteData<Page, Cursor>>(queryKey)
    return data && adapt(data)
  } catch (error) {
    // Adapting runs this window's functions on another list's pages. If they throw, the screen
    // goes without a preview and doesn't fail.
    debugFail('state', 'window preview is unavailable', { reason: errorText(error) })
    return undefined
  }
}
