import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import { pressOpacity, toggledState } from './pressFeedback'
import { Text } from './Text'
import { cn } from './classNames'

export type ChipProps = {
  label: string
  /** What is drawn, where that isn't just the label. */
  children?: ReactNode
  /** Left out for a chip that opens something, and is no toggle. */
  selected?: boolean
  onPress: () => void
  accessibilityLabel?: string
  disabled?: boolean
  /** Added while the chip isn't selected. */
  unselectedClassName?: string
}

export function Chip({
  label,
  children = label,
  selected,
  onPress,
  accessibilityLabel = label,
  disabled = false,
  unselectedClassName,
}: ChipProps) {
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      {...(selected !== undefined && toggledState(selected))}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      className="rounded-full py-1"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed, disabled }) })}
    >
      <View
        className={cn(
          'h-8 justify-center rounded-full px-2',
          selected ? 'bg-ink' : ['bg-fill', unselectedClassName],
        )}
      >
        <View className="mx-1 min-w-8 max-w-52">
          <Text
            typography="detail"
            weight="medium"
            numberOfLines={1}
            className={cn('text-center', selected ? 'text-canvas' : 'text-ink-tertiary')}
          >
            {children}
          </Text>
        </View>
      </View>
    </Pressable>
  )
}
