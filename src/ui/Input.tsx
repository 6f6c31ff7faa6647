import type { ComponentRef, Ref } from 'react'
import { TextInput } from 'react-native'
import type { TextInputProps } from 'react-native'
import { cn } from './classNames'
import { LARGEST_TEXT_SCALE } from './Text'
import { useActiveTheme } from './theme/activeTheme'
import { fadeColor, themeColor } from './theme/themeValue'

export type InputProps = TextInputProps & {
  /** "plain" has no box: the caller lays it out. */
  variant?: 'default' | 'plain'
  className?: string
  ref?: Ref<ComponentRef<typeof TextInput>>
}

const BOX =
  'h-11 w-full min-w-0 flex-row items-center rounded-group border border-border bg-canvas px-3 py-1 text-ui-label shadow-none'

export function Input({ variant = 'default', className, ...rest }: InputProps) {
  const hint = themeColor('ink-tertiary', useActiveTheme()) ?? ''
  return (
    <TextInput
      placeholderTextColor={variant === 'default' ? fadeColor(hint, 0.5) : hint}
      maxFontSizeMultiplier={LARGEST_TEXT_SCALE}
      {...rest}
      className={cn(
        'font-normal text-ink',
        variant === 'default' ? BOX : 'min-w-0 web:outline-none',
        rest.editable === false && 'opacity-disabled-muted',
        className,
      )}
    />
  )
}
