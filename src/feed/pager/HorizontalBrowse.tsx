import { createContext, use, useCallback, useLayoutEffect, useMemo, useRef } from 'react'
import type { ReactNode } from 'react'

/** Where a page stands among the pages of its group. */
export type HorizontalBrowseState = {
  left: boolean
  right: boolean
  index: number
  total: number
  hasLeadingCard?: boolean
  /** Selects another page of the group. */
  selectIndex?: (index: number) => void
}

export type HorizontalBrowseProviderProps = Partial<Omit<HorizontalBrowseState, 'selectIndex'>> & {
  ids?: readonly string[]
  onSelect?: (pageId: string) => void
  children?: ReactNode
}

export const HorizontalBrowseContext = createContext<HorizontalBrowseState>({
  left: false,
  right: false,
  index: 0,
  total: 1,
})

export const useHorizontalBrowse = (): HorizontalBrowseState => use(HorizontalBrowseContext)

/** A new list of ids, or a new callback, doesn't draw the page again. */
export function HorizontalBrowseProvider({
  left = false,
  right = false,
  index = 0,
  total = 1,
  hasLeadingCard = false,
  ids,
  onSelect,
  children,
}: HorizontalBrowseProviderProps) {
  const latest = useRef({ ids, onSelect })
  useLayoutEffect(() => {
    latest.current = { ids, onSelect }
  })
  const select = useCallback((wanted: number) => {
    const id = latest.current.ids?.[wanted]
    if (id !== undefined) latest.current.onSelect?.(id)
  }, [])
  const selectIndex = onSelect && select
  const state = useMemo(
    () => ({ left, right, index, total, hasLeadingCard, selectIndex }),
    [left, right, index, total, hasLeadingCard, selectIndex],
  )
  return <HorizontalBrowseContext value={state}>{children}</HorizontalBrowseContext>
}
