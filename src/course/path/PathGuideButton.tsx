/*
 * Draws a square icon button whose icon is hidden from screen readers, so `label` is the one name
 * they get for it. Callers may change the icon's colour and the pressed look, but not the size or
 * the icon.
 */
import { Pressable } from 'react-native'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

type PathGuideButtonProps = {
  /** For screen readers only. */
  label: string
  onPress: () => void
  iconColor?: string
  /**
   * Takes the place of the default `active:bg-fill` and isn't added to it.
   */
  pressedClassName?: string
}

/** Opens the chapter guide. */
export function PathGuideButton(props: PathGuideButtonProps) {
  const { label, onPress, iconColor, pressedClassName = 'active:bg-fill' } = props
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      className={cn('size-11 items-center justify-center rounded-group', pressedClassName)}
    >
      <BrandIcon
        name="course.theory"
        size={nativeVisualTokens.navigation.iconSize}
        color={iconColor}
        className="text-ink-secondary"
        aria-hidden
      />
    </Pressable>
  )
}
