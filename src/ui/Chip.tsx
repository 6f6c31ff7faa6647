import { Pressable, View } from 'react-native'
import { pressOpacity, toggledState } from './pressFeedback'
import { Text } from './Text'
import { cn } from './classNames'

export type ChipProps = {
  label: string
  selected: boolean
  onPress: () => void
  accessibilityLabel?: string
  disabled?: boolean
  /** Added while the chip isn't selected. */
  unselectedClassName?: string
}

export function Chip({
  label,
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
      {...toggledState(selected)}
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
            {label}
          </Text>
        </View>
      </View>
    </Pressable>
  )
}
