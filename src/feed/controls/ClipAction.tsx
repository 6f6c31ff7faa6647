/*
 * Renders a pressable pill whose look depends on emphasis alone, while pressing and disabling act
 * on its opacity.
 */
import type { ReactNode } from 'react'
import { Pressable } from 'react-native'
import type { StyleProp, ViewStyle } from 'react-native'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'

/** A pill with a text, over the picture. */
export function ClipAction({
  children,
  onPress,
  accessibilityLabel,
  disabled = false,
  emphasis = 'dark',
  style,
}: {
  children?: ReactNode
  onPress?: () => void
  /**
   * Needed when the children do not say enough by themselves, since without it no aria-label is
   * set.
   */
  accessibilityLabel?: string
  disabled?: boolean
  emphasis?: 'primary' | 'dark'
  /**
   * Comes last in the style list, so an opacity given here replaces the one that shows pressing
   * and disabling.
   */
  style?: StyleProp<ViewStyle>
}) {
  const primary = emphasis === 'primary'
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      className={cn(
        'min-h-10 items-center justify-center rounded-button-md px-4',
        primary ? 'bg-action' : 'border border-media-foreground/40 bg-media-scrim',
      )}
      style={({ pressed }) => [{ opacity: pressOpacity({ pressed, disabled }) }, style]}
    >
      <Text
        typography="detail"
        weight="medium"
        numberOfLines={1}
        className={primary ? 'text-action-foreground' : 'text-media-foreground'}
      >
        {children}
      </Text>
    </Pressable>
  )
}
