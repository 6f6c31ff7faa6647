import { Pressable } from 'react-native'
import type { PressableProps } from 'react-native'
import { TextClassContext } from './Text'
import { cn } from './classNames'

export type ButtonVariant = 'default' | 'outline' | 'secondary' | 'plain' | 'link'
export type ButtonSize = 'content' | 'default' | 'sm' | 'lg' | 'icon' | 'status'
export type ButtonLook = { variant?: ButtonVariant; size?: ButtonSize }

const SURFACES: Record<ButtonVariant, string> = {
  default: 'border-b-4 border-learning bg-action shadow-none active:bg-action/90',
  outline: 'border-[0.5px] border-card-rim bg-canvas shadow-card active:bg-fill',
  secondary: 'bg-fill shadow-none active:bg-rule',
  plain: '',
  link: '',
}

const BOXES: Record<ButtonSize, string> = {
  content: '',
  default: 'h-11 px-5 py-2',
  sm: 'h-8 gap-1.5 rounded-button-sm px-3.5',
  lg: 'h-13 rounded-button-lg px-6',
  icon: 'size-10 rounded-full',
  status: 'min-h-7 w-[120px] max-w-full rounded-full px-2.5',
}

const LABELS: Record<ButtonVariant, string> = {
  default: 'font-semibold text-action-foreground',
  outline: 'font-semibold text-ink',
  secondary: 'font-medium text-ink',
  plain: '',
  link: 'text-ink',
}

export const buttonVariants = ({ variant = 'default', size = 'default' }: ButtonLook = {}) =>
  cn(
    'shrink-0 flex-row items-center justify-center gap-2 rounded-button-lg shadow-none',
    SURFACES[variant],
    BOXES[size],
  )

export const buttonTextVariants = ({ variant = 'default', size = 'default' }: ButtonLook = {}) =>
  cn(
    'font-medium text-ink text-ui-label',
    LABELS[variant],
    size === 'status' && 'font-semibold text-ui-footnote',
  )

/** A press surface whose texts take its looks. */
export function Button({
  variant,
  size,
  className,
  disabled,
  ...rest
}: PressableProps & ButtonLook & { className?: string }) {
  const look = cn(buttonVariants({ variant, size }), className)
  return (
    <TextClassContext value={buttonTextVariants({ variant, size })}>
      <Pressable
        role="button"
        {...rest}
        disabled={disabled}
        className={disabled ? cn('opacity-disabled-muted', withoutPressedLook(look)) : look}
      />
    </TextClassContext>
  )
}

/** In a browser, a press on the label counts as one on the button, even while it is disabled. */
const withoutPressedLook = (classes: string) => classes.replace(/(^| )active:\S+/g, '')
