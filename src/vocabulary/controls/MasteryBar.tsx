/*
 * Draws a progress bar that is filled by percentage, while assistive technology is told the
 * counts, mastered out of total.
 */
import { View } from 'react-native'
import { cn } from '@/ui/classNames'

type MasteryBarProps = {
  label: string
  mastered: number
  total: number
  /**
   * Used as the fill's width as it comes, not worked out from the counts, so the caller keeps them
   * in step. From 100 on the colour changes.
   */
  percent: number
  height?: number
}

export function MasteryBar({ label, mastered, total, percent, height = 8 }: MasteryBarProps) {
  return (
    <View
      accessible
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={total}
      aria-valuenow={mastered}
      className="overflow-hidden rounded-full bg-fill"
      style={{ height }}
    >
      <View
        className={cn('h-full rounded-full', percent >= 100 ? 'bg-known' : 'bg-action')}
        style={{ width: `${percent}%` }}
      />
    </View>
  )
}
