/*
 * Draws the onboarding button in one of three looks, with a height that depends on the window and
 * feedback as the finger goes down. The variant chooses box, face and label colour from one table;
 * being disabled swaps in another look for the primary variant only.
 */
import type { ReactNode } from 'react'
import { Pressable, useWindowDimensions } from 'react-native'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { cn } from '@/ui/classNames'
import { SetupText } from './SetupText'
import { setupButtonHeight, setupStyles, setupVisuals } from './setupVisuals'
import { usePressLook } from './usePressLook'

export type SetupButtonProps = {
  children: ReactNode
  onPress: () => void
  disabled?: boolean
  variant?: keyof typeof LOOKS
  elevation?: 'flat' | 'soft-3d'
}

/**
 * Box is a style object, while face and label are class names, so each goes to a different prop.
 */
const LOOKS = {
  primary: { box: setupStyles.ctaPrimary, face: 'bg-action', label: 'text-action-foreground' },
  outline: {
    box: setupStyles.ctaOutline,
    face: 'border-[0.5px] border-card-rim bg-canvas shadow-card',
    label: 'text-action',
  },
  ghost: { box: setupStyles.ctaGhost, face: 'bg-transparent', label: 'text-ink-tertiary' },
}
/**
 * Keeps the primary box, so the button doesn't change shape when it is enabled or disabled.
 */
const DISABLED_PRIMARY = { ...LOOKS.primary, face: 'bg-fill', label: 'text-ink-quaternary' }

export function SetupButton({
  children,
  onPress,
  disabled = false,
  variant = 'primary',
  elevation = 'flat',
}: SetupButtonProps) {
  const minHeight = setupButtonHeight(useWindowDimensions().height)
  const pressLook = usePressLook({ still: 'dimmed' })
  const isPrimary = variant === 'primary'
  const look = isPrimary && disabled ? DISABLED_PRIMARY : LOOKS[variant]
  // The lip is a thicker bottom border in a darker role colour. It needs all three conditions, so
  // asking for "soft-3d" on an outline or ghost button has no effect.
  const hasLip = isPrimary && !disabled && elevation === 'soft-3d'
  return (
    <Pressable
      role="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPressIn={() =>
        isPrimary
          ? triggerOnboardingFeedback('commit', '引导主按钮推进')
          : triggerOnboardingFeedback('tick', '引导次按钮轻触')
      }
      onPress={onPress}
      className={cn(look.face, hasLip && 'border-onboarding-action-depth')}
      style={({ pressed }) => [
        look.box,
        { minHeight },
        hasLip && { borderBottomWidth: setupVisuals.lipWidth },
        pressed && pressLook,
      ]}
    >
      <SetupText weight="bold" className={cn('text-center', look.label)}>
        {children}
      </SetupText>
    </Pressable>
  )
}
