import type { ReactNode } from 'react'
import { View } from 'react-native'
import { cn } from '@/ui/classNames'

/** A list of such cells loads on when it is this many visible heights from an end. */
export const PAGING_THRESHOLD = 0.5

/** Rounds the first and the last row, so that the rows of a list read as one card. */
export function CardCell({
  index,
  count,
  children,
}: {
  index: number
  count: number
  children: ReactNode
}) {
  return (
    <View
      className={cn(
        'mx-page overflow-hidden bg-canvas',
        index === 0 && 'rounded-t-sheet',
        index === count - 1 && 'rounded-b-sheet',
      )}
    >
      {children}
    </View>
  )
}
