import type { ReactNode } from 'react'
import type { FlatListProps } from 'react-native'

export type WindowedListProps<Item> = Omit<
  FlatListProps<Item>,
  'ref' | 'onScroll' | 'maintainVisibleContentPosition'
> & {
  /** The rows in view stay where they are when rows come or go above them. */
  keepsPlace: boolean
}

/** A list of a few hundred rows out of many more, which gains and loses rows at both ends. */
export type WindowedList = <Item>(props: WindowedListProps<Item>) => ReactNode
