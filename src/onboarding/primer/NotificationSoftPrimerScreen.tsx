/*
 * Prepares the user for the system's notification question with a sample reminder, a choice of
 * time and two ways on. The time comes in as a prop and goes to both ReminderPreview and
 * SlotChooser, so they agree; a press on a slot only reports the new time upward, and both change
 * once the parent passes it back. Allowing and skipping are callbacks too: nothing here asks the
 * system for permission. The top bar appears only when the parent gives it something to hold.
 */
import { ScrollView, View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import type { ReminderTime } from '@/onboarding/answers/magicAnswers'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { OnboardingFox } from '@/onboarding/fox/OnboardingFox'
import { SetupPage } from '@/onboarding/setup/SetupPage'
import { SetupTopBar } from '@/onboarding/setup/SetupTopBar'
import { setupStyles, setupVisuals } from '@/onboarding/setup/setupVisuals'
import { TextLink } from '@/onboarding/setup/TextLink'
import { TopNavBackButton } from '@/onboarding/setup/TopNavBackButton'
import type { ImageProps } from '@/platform/image/contract'
import { CourseAction } from '@/ui/CourseActionButton'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { ReminderPreview } from './ReminderPreview'
import { SlotChooser } from './SlotChooser'

export type NotificationSoftPrimerScreenProps = {
  /**
   * Left out or 0, the subtitle drops the word count and keeps just the promise about Settings.
   */
  dailyWords?: number
  reminderTime?: ReminderTime
  /**
   * Only exactly "en" gives English. Any other value, "en-US" or undefined included, gives
   * Chinese.
   */
  locale?: string
  clipPoster?: ImageProps['source']
  progress?: number
  onBack?: () => void
  /**
   * Without this handler the slots can still be pressed, but the chosen time stays as it was.
   */
  onChangeReminderTime?: (time: ReminderTime) => void
  onAllow: () => void
  onSkip: () => void
}

const BACK_SCENE = '通知预热返回'

/** Shows what a reminder is like before the system asks: its question can be put only once. */
export function NotificationSoftPrimerScreen(props: NotificationSoftPrimerScreenProps) {
  const { dailyWords, reminderTime = '20:00', clipPoster, progress, onBack } = props
  const locale = props.locale === 'en' ? 'en' : 'zh'
  // Compared with undefined rather than tested for truth, so a progress of 0 still brings up the
  // bar. Without a bar, the scrolling content gets top padding in its place.
  const hasTopBar = onBack !== undefined || progress !== undefined
  // The feedback goes first, before the parent's handler can move on to another screen.
  const skip = () => {
    triggerOnboardingFeedback('silent_skip', '暂不开启提醒（静默克制）')
    props.onSkip()
  }
  return (
    <SetupPage testID="notify-primer-screen">
      {hasTopBar && (
        <SetupTopBar progress={progress}>
          {onBack && (
            <TopNavBackButton
              testID="notify-primer-back"
              scene={BACK_SCENE}
              locale={locale}
              onPress={onBack}
            />
          )}
        </SetupTopBar>
      )}
      <ScrollView
        alwaysBounceVertical={false}
        className="-mx-1 flex-1"
        contentContainerClassName={cn('grow justify-center gap-5 px-1 pb-2', !hasTopBar && 'pt-6')}
      >
        <View className="items-center gap-1.5">
          <OnboardingFox mood="listen" size={setupVisuals.companionFoxSize} />
          <Text role="heading" typography="heading" weight="bold" className="text-center">
            {pickCopy(locale, 'A gentle daily nudge', '每天轻提醒你听一会')}
          </Text>
          <Text typography="footnote" className="text-center text-ink-secondary">
            {subtitle(dailyWords, locale)}
          </Text>
        </View>
        <ReminderPreview time={reminderTime} poster={clipPoster} locale={locale} />
        <SlotChooser time={reminderTime} locale={locale} onChange={props.onChangeReminderTime} />
      </ScrollView>
      <View style={setupStyles.footer}>
        <CourseAction
          testID="notify-primer-allow"
          label={pickCopy(locale, 'Turn on reminders', '开启提醒')}
          onPressInSound={() => triggerOnboardingFeedback('commit', '开启每日提醒 CTA')}
          onPress={props.onAllow}
        />
        <TextLink
          testID="notify-primer-skip"
          label={pickCopy(locale, 'Not now', '暂不开启')}
          onPress={skip}
        />
      </View>
    </SetupPage>
  )
}

/**
 * With 10 words in English this gives "10 words/day · Change or mute anytime in Settings".
 */
function subtitle(dailyWords: number | undefined, locale: string): string {
  const promise = pickCopy(locale, 'Change or mute anytime in Settings', '随时可在设置里修改或关闭')
  if (!dailyWords) return promise
  return `${pickCopy(locale, `${dailyWords} words/day`, `每天 ${dailyWords} 个词`)} · ${promise}`
}
