import type { ReactNode } from 'react'
import { Pressable } from 'react-native'
import { pressOpacity } from './pressFeedback'
import { Text, TextClassContext, type Typography } from './Text'
import { cn } from './classNames'

type Variant = 'primary' | 'secondary' | 'outline' | 'ghost'
type Size = 'sm' | 'md' | 'lg'

export type AppButtonProps = {
  /** The label, or an icon when `isIconOnly`. */
  children?: ReactNode
  onPress?: () => void
  accessibilityLabel?: string
  className?: string
  size?: Size
  variant?: Variant
  isDisabled?: boolean
  isIconOnly?: boolean
  /** Laid over a picture or another dark surface. */
  onMedia?: boolean
}

const SURFACES: Record<Variant, string> = {
  primary: 'bg-action',
  secondary: 'bg-fill',
  outline: 'border border-rule bg-transparent',
  ghost: 'bg-transparent',
}

const SIZES: Record<Size, { box: string; text: string; icon: string; typography: Typography }> = {
  sm: {
    box: 'rounded-button-sm',
    text: 'min-h-8 min-w-22 px-3',
    icon: 'size-8',
    typography: 'body',
  },
  md: {
    box: 'rounded-button-md',
    text: 'min-h-10 min-w-22 px-4',
    icon: 'size-10',
    typography: 'label',
  },
  lg: { box: 'rounded-button-lg', text: 'min-h-12 px-4', icon: 'size-12', typography: 'label' },
}

export function AppButton({
  children,
  onPress,
  accessibilityLabel,
  className = '',
  size = 'md',
  variant = 'primary',
  isDisabled = false,
  isIconOnly = false,
  onMedia = false,
}: AppButtonProps) {
  const look = SIZES[size]
  const color = labelColor(variant, onMedia)
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      aria-disabled={isDisabled}
      disabled={isDisabled}
      onPress={onPress}
      className={cn(
        'items-center justify-center',
        look.box,
        isIconOnly ? look.icon : look.text,
        SURFACES[variant],
        onMedia && variant === 'outline' && 'border-media-foreground/40',
        className,
      )}
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed, disabled: isDisabled }) })}
    >
      {isIconOnly && typeof children !== 'string' ? (
        <TextClassContext value={color}>{children}</TextClassContext>
      ) : (
        <Text
          typography={look.typography}
          weight="medium"
          numberOfLines={1}
          className={cn('text-center', color)}
        >
          {children}
        </Text>
      )}
    </Pressable>
  )
}

function labelColor(variant: Variant, onMedia: boolean): string {
  if (variant === 'primary') return 'text-action-foreground'
  return onMedia && variant !== 'secondary' ? 'text-media-foreground' : 'text-ink'
}
