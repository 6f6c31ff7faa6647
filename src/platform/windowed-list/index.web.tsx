import { useCallback, useRef, type KeyboardEvent } from 'react'
import { FlatList, type ListRenderItemInfo, type ViewStyle } from 'react-native'
import { passOver } from '../tabStops'
import type { WindowedList as PlatformWindowedList, WindowedListProps } from './contract'

const ROWS_AT_ONCE = 20
const UNANCHORED = { overflowAnchor: 'none' } as ViewStyle

// The browser's own scroll anchoring keeps the place, as long as the row that it holds on to stays
// in the document. So rows that were drawn once stay, which also leaves no blank ones in a fling.
export const WindowedList: PlatformWindowedList = <Item,>({
  keepsPlace,
  style,
  maxToRenderPerBatch = ROWS_AT_ONCE,
  renderItem,
  ...props
}: WindowedListProps<Item>) => {
  const list = useRef<FlatList<Item>>(null)
  // With another function, the list would draw all of its rows again.
  const renderRow = useCallback(
    (row: ListRenderItemInfo<Item>) => (
      <div data-row onKeyDown={(event) => handleRowKeys(event, list.current!.getScrollableNode())}>
        {renderItem?.(row)}
      </div>
    ),
    [renderItem],
  )
  return (
    <FlatList
      {...props}
      renderItem={renderRow}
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

/** Tab leaves the list, for it may have hundreds of controls. The arrow keys lead from row to row. */
function handleRowKeys(event: KeyboardEvent<HTMLElement>, list: HTMLElement): void {
  const row = event.currentTarget
  const rows = [...list.querySelectorAll<HTMLElement>('[data-row]')]
  if (event.key === 'Tab') passOver(rows.filter((other) => other !== row))
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
  const next = step && rows[rows.indexOf(row) + step]
  if (!next) return
  event.preventDefault() // the list would scroll
  const controls = controlsOf(row)
  // From the end: a row that was swiped has one more, before the others.
  const place = controls.indexOf(event.target as HTMLElement) - controls.length
  controlsOf(next).at(place)?.focus()
}

const controlsOf = (row: HTMLElement) => [
  ...row.querySelectorAll<HTMLElement>(':is(button, [tabindex]):not([tabindex="-1"])'),
]
