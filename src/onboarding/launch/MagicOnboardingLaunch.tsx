import { Fragment, useEffect } from 'react'
import { View } from 'react-native'
import { browserApp } from '@/config/appEnvironment'
import { pickCopy } from '@/onboarding/answers/copy'
import { BrandFoxEarMark } from '@/onboarding/art/BrandFoxEarMark'
import { warmOnboardingAudio } from '@/onboarding/feedback/cuePlayers'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { SetupPage } from '@/onboarding/setup/SetupPage'
import { TextLink } from '@/onboarding/setup/TextLink'
import { FeedFrame } from '@/feed/pager/FeedFrame'
import { CourseAction } from '@/ui/CourseActionButton'
import { Text } from '@/ui/Text'
import { LaunchKineticFlipStage } from './LaunchKineticFlipStage'
import { useLaunchDeck } from './useLaunchDeck'

export type MagicOnboardingLaunchProps = {
  locale?: string
  onStart: () => void
  onLoginExisting: () => void
}

/** In a low window the deck would lie over its title. */
const Frame = browserApp ? FeedFrame : Fragment
const WORDMARK = { fontSize: 22, lineHeight: 26, letterSpacing: -0.9 }

/** The first screen: real Japanese to play with, before any question. */
export function MagicOnboardingLaunch({
  locale = 'en',
  onStart,
  onLoginExisting,
}: MagicOnboardingLaunchProps) {
  const { stage, touches } = useLaunchDeck()
  useEffect(() => void warmOnboardingAudio(), [])
  return (
    <Frame>
      <SetupPage>
        <View className="h-11 flex-row items-center justify-between">
          <View className="flex-row items-center gap-1.5">
            <BrandFoxEarMark height={19} />
            <Text weight="bold" style={WORDMARK}>
              mivelo
            </Text>
          </View>
          <Text
            typography="caption"
            weight="semibold"
            language="ja"
            className="text-ink-tertiary"
            style={{ letterSpacing: 1.4 }}
          >
            生きた日本語
          </Text>
        </View>
        <View className="flex-1" {...touches}>
          <LaunchKineticFlipStage locale={locale} {...stage} />
        </View>
        <View className="gap-1 pt-1 pb-2">
          <CourseAction
            testID="magic-launch-start"
            label={pickCopy(locale, 'Start now', '开始体验')}
            onPressInSound={() => triggerOnboardingFeedback('commit', 'Launch 开始体验 CTA')}
            onPress={() => onStart()}
          />
          <TextLink
            testID="magic-launch-login"
            label={pickCopy(locale, 'I already have an account', '已有账号')}
            onPressIn={() => triggerOnboardingFeedback('nav_back', '已有账号入口')}
            onPress={() => onLoginExisting()}
          />
        </View>
      </SetupPage>
    </Frame>
  )
}
