import { Pressable, type PressableProps, type ViewStyle } from 'react-native'
import { BrandIcon, type BrandIconName } from './BrandIcon'
import { cn } from './classNames'
import { pressOpacity } from './pressFeedback'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'

type ControlProps = Omit<PressableProps, 'style' | 'onPress' | 'disabled'> & {
  className?: string
  style?: ViewStyle
  disabled?: boolean
  /** Gets no event, which a callback with an optional parameter would take for its argument. */
  onPress?: () => void
}

/** A button, unless told otherwise, that fades under the finger and when it is disabled. */
export function Control({ onPress, disabled = false, style, ...rest }: ControlProps) {
  return (
    <Pressable
      role="button"
      {...rest}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onPress?.()}
      style={({ pressed }) => ({ ...style, opacity: pressOpacity({ pressed, disabled }) })}
    />
  )
}

type IconControlProps = ControlProps & {
  label: string
  icon: BrandIconName
  size?: number
  ink?: string
}

export function IconControl({
  label,
  icon,
  size = nativeVisualTokens.navigation.iconSize,
  ink = 'text-ink',
  className,
  ...control
}: IconControlProps) {
  return (
    <Control
      {...control}
      aria-label={label}
      className={cn('size-11 items-center justify-center rounded-full', className)}
    >
      <BrandIcon name={icon} size={size} className={ink} aria-hidden />
    </Control>
  )
}

/** The look of a control that floats over the page. */
export const RAISED = 'border-[0.5px] border-card-rim bg-canvas shadow-card'
