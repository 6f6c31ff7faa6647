import { Pressable } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { BrandIcon } from '@/ui/BrandIcon'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { usePressLook } from './usePressLook'

export type TopNavBackButtonProps = {
  onPress: () => void
  locale: string
  testID?: string
  /** What the observers of cues are told. */
  scene?: string
}

export function TopNavBackButton({
  onPress,
  locale,
  testID,
  scene = '返回上一步（静默轻触）',
}: TopNavBackButtonProps) {
  const pressLook = usePressLook({ still: 'unchanged' })
  return (
    <Pressable
      role="button"
      aria-label={pickCopy(locale, 'Back', '返回')}
      testID={testID}
      onPressIn={() => triggerOnboardingFeedback('nav_back', scene)}
      onPress={onPress}
      className="size-navigation-action items-center justify-center rounded-full border-[0.5px] border-card-rim bg-canvas shadow-card active:bg-fill"
      style={({ pressed }) => pressed && pressLook}
    >
      <BrandIcon name="nav.chevron-left" size={nativeVisualTokens.iconSize.nav} weight="bold" />
    </Pressable>
  )
}
