import { FlatList } from 'react-native'
import type { WindowedList as PlatformWindowedList } from './contract'

const FIRST_VISIBLE_ROW = { minIndexForVisible: 0 }
/**
 * In heights of the list. When a page of 60 rows comes at one end and goes at the other, the list draws
 * the same places again, and holds on to a row in view only if that is still among them.
 */
const WINDOW_SIZE = 61

export const WindowedList: PlatformWindowedList = ({ keepsPlace, ...list }) => (
  <FlatList
    {...list}
    windowSize={keepsPlace ? WINDOW_SIZE : undefined}
    maintainVisibleContentPosition={keepsPlace ? FIRST_VISIBLE_ROW : undefined}
  />
)
