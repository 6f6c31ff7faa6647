/*
 * Stacks a large fox over a speech bubble with a heading and a caption, both supplied by the
 * caller.
 */
import { View } from 'react-native'
import { OnboardingFox } from '@/onboarding/fox/OnboardingFox'
import { SetupText } from '@/onboarding/setup/SetupText'
import { setupStyles, setupVisuals } from '@/onboarding/setup/setupVisuals'
import { Text } from '@/ui/Text'

/** The fox in the middle of a page, above what it says. */
export function FoxSpeaks({ title, caption }: { title: string; caption: string }) {
  // The caption is a polite live region, so a text that changes while the page is open gets
  // announced.
  return (
    <View style={setupStyles.center}>
      <OnboardingFox mood="ready" size={setupVisuals.heroFoxSize} />
      <View className="bg-sheet" style={setupStyles.bubbleCenter}>
        <View className="absolute -top-1.5 size-3.5 rounded-[3px] bg-sheet" style={TAIL} />
        <Text role="heading" weight="bold" style={setupStyles.bubbleText}>
          {title}
        </Text>
        <SetupText role="caption" aria-live="polite" className="text-center text-ink-secondary">
          {caption}
        </SetupText>
      </View>
    </View>
  )
}

/**
 * Turns the small square on its corner; half hidden by the bubble's own colour, it reads as a
 * pointer towards the fox.
 */
const TAIL = { transform: [{ rotate: '45deg' }] }
