/*
 * Draws seven letters as pills and fills them from the left. It is memoized on two plain values,
 * so a parent that is drawn on every frame causes no work here until one of them changes.
 */
import { memo } from 'react'
import { View } from 'react-native'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'

/**
 * T and S occur twice, so the letters can't serve as keys and the index does.
 */
const DAYS = [...'MTWTFSS']

/** A week, of which the first days are done. `emptyLook` holds the classes of the others. */
export const WeekPills = memo(function WeekPills({
  filled,
  emptyLook,
}: {
  /**
   * 3 fills the indices 0 to 2, and 0 fills none.
   */
  filled: number
  emptyLook: string
}) {
  return (
    <View aria-hidden className="flex-row gap-1">
      {DAYS.map((letter, day) => (
        <View
          key={day}
          className={cn(
            'h-6 flex-1 items-center justify-center rounded-full',
            day < filled ? 'bg-action' : emptyLook,
          )}
        >
          <Text
            typography="micro"
            weight="bold"
            className={day < filled ? 'text-action-foreground' : 'text-ink-tertiary'}
          >
            {letter}
          </Text>
        </View>
      ))}
    </View>
  )
})
