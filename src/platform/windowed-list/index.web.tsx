import { useRef } from 'react'
import { FlatList, type ViewStyle } from 'react-native'
import type { WindowedList as PlatformWindowedList, WindowedListProps } from './contract'

const ROWS_AT_ONCE = 20
const UNANCHORED = { overflowAnchor: 'none' } as ViewStyle

// The browser's own scroll anchoring keeps the place, as long as the row that it holds on to stays
// in the document. So rows that were drawn once stay, which also leaves no blank ones in a fling.
export const WindowedList: PlatformWindowedList = <Item,>({
  keepsPlace,
  style,
  maxToRenderPerBatch = ROWS_AT_ONCE,
  ...props
}: WindowedListProps<Item>) => {
  const list = useRef<FlatList<Item>>(null)
  return (
    <FlatList
      {...props}
      ref={list}
      style={[style, !keepsPlace && UNANCHORED]}
      disableVirtualization
      maxToRenderPerBatch={maxToRenderPerBatch}
      // Here every scroll would count as a drag, also the one of a list that shrinks while typing.
      keyboardDismissMode="none"
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        // Nothing is anchored at the very top.
        const awaitsRows = keepsPlace && props.onStartReached && nativeEvent.contentOffset.y < 1
        if (awaitsRows) list.current?.scrollToOffset({ offset: 1, animated: false })
      }}
    />
  )
}
