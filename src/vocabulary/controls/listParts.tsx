import type { ReactNode } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { cn } from '@/ui/classNames'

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

/** The action of an error notice, where there is something to try again. */
export const retryAction = (onRetry?: () => void) =>
  onRetry && { label: t('重试'), onPress: () => onRetry() }

/** Joins what there is of a title. */
export const joinParts = (parts: readonly (string | undefined)[], separator = ' · ') =>
  parts.filter(Boolean).join(separator)

export const idOf = ({ id }: { id: string }) => id

/** A list loads on when it is this many visible heights from an end. */
export const PAGING_THRESHOLD = 0.5
