import { createContext, use, useMemo, useState } from 'react'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'

/** The bottom is the business of what stands under the feed. */
export type FeedLayoutInsets = { top: number; left: number; right: number }

const FeedLayoutContext = createContext<FeedLayoutInsets | null>(null)

type PageHeight = readonly [height: number, report: (height: number) => void]
const PageHeightContext = createContext<PageHeight>([0, () => {}])

/** All pages of a feed are of one height, so only the first waits until it is measured. */
export const usePageHeight = (): PageHeight => use(PageHeightContext)

/** Reads the safe area once for the whole feed, so that it doesn't move with the pages. */
export function FeedLayoutProvider({ children }: { children?: ReactNode }) {
  const { top = 0, left = 0, right = 0 } = use(SafeAreaInsetsContext) ?? {}
  const insets = useMemo(() => ({ top, left, right }), [top, left, right])
  const [height, setHeight] = useState(0)
  const pageHeight = useMemo(() => [height, setHeight] as const, [height])
  return (
    <FeedLayoutContext value={insets}>
      <PageHeightContext value={pageHeight}>{children}</PageHeightContext>
    </FeedLayoutContext>
  )
}

export const useOptionalFeedLayout = (): FeedLayoutInsets | null => use(FeedLayoutContext)

export function useFeedLayout(): FeedLayoutInsets {
  const insets = useOptionalFeedLayout()
  if (!insets) throw new Error('FeedControls requires the fixed FeedLayoutProvider.')
  return insets
}

/** Keeps its children clear of the status bar and the screen's edges. Touches pass beside them. */
export function FeedControls({ children }: { children?: ReactNode }) {
  const { top, left, right } = useFeedLayout()
  return (
    <View
      className="pointer-events-box-none absolute inset-0"
      style={{ marginTop: top, marginLeft: left, marginRight: right }}
    >
      {children}
    </View>
  )
}
