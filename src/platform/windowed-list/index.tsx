import { FlatList } from 'react-native'
import type { WindowedList as PlatformWindowedList } from './contract'

const FIRST_VISIBLE_ROW = { minIndexForVisible: 0 }

export const WindowedList: PlatformWindowedList = ({ keepsPlace, ...list }) => (
  <FlatList {...list} maintainVisibleContentPosition={keepsPlace ? FIRST_VISIBLE_ROW : undefined} />
)
