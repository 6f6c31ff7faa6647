/*
 * Draws whichever question the step names, with progress bar, heading, picture, answer cards and a
 * button to go on. QUESTIONS turns the current answers into plain data, and this component lays
 * that data out. A pressed card sends its ready-made patch to the parent, which must merge it into
 * the answers and pass them back before the card looks selected. The only state kept here is a
 * count of presses, which goes to the question for its picture.
 */
import { useState } from 'react'
import { ScrollView, useWindowDimensions, View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import type { MagicAnswers } from '@/onboarding/answers/magicAnswers'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { EditorialHeading } from '@/onboarding/setup/EditorialHeading'
import { SetupOptionCard } from '@/onboarding/setup/SetupOptionCard'
import { SetupPage } from '@/onboarding/setup/SetupPage'
import { SetupTopBar } from '@/onboarding/setup/SetupTopBar'
import { setupStyles } from '@/onboarding/setup/setupVisuals'
import { TopNavBackButton } from '@/onboarding/setup/TopNavBackButton'
import { cn } from '@/ui/classNames'
import { CourseAction } from '@/ui/CourseActionButton'
import { Text } from '@/ui/Text'
import { QUESTIONS } from './questions'
import type { QuizStep } from './questions'

export type MagicOnboardingQuizStepsProps = {
  step: QuizStep
  answers: MagicAnswers
  locale?: string
  /**
   * Receives only the fields that change, so the parent must merge them and not replace the
   * answers.
   */
  onChangeAnswers: (patch: Partial<MagicAnswers>) => void
  onBack: () => void
  onContinue: () => void
}

/** From here on, the five levels fit with wide gaps between them. */
const ROOMY_HEIGHT = 840

/** One screen for all four questions, so that its bar slides from one to the next. */
export function MagicOnboardingQuizSteps({
  step,
  answers,
  locale = 'en',
  onChangeAnswers,
  onBack,
  onContinue,
}: MagicOnboardingQuizStepsProps) {
  // Counts presses, not changes: pressing the card already selected raises it too, so the picture
  // can tell that something was pressed. It carries on from one step to the next while this
  // component stays mounted.
  const [reactKey, setReactKey] = useState(0)
  // A plain function call, not a component. A hook inside a question would run as part of this
  // component, and the order of hooks would break when the step changes.
  const { part, heading, multiSelect, stage, cards } = QUESTIONS[step]({
    answers,
    locale,
    reactKey,
  })
  const isRoomy = useWindowDimensions().height >= ROOMY_HEIGHT
  const choose = (patch: Partial<MagicAnswers>) => {
    setReactKey((count) => count + 1)
    onChangeAnswers(patch)
  }
  return (
    <SetupPage>
      <SetupTopBar progress={part / 7}>
        <TopNavBackButton onPress={onBack} locale={locale} />
      </SetupTopBar>
      <View
        className={cn('flex-row items-baseline gap-2', isRoomy ? 'py-4' : 'pb-2')}
        aria-live="polite"
      >
        <EditorialHeading {...heading} locale={locale} />
        {multiSelect && (
          <Text typography="caption" className="text-ink-tertiary">
            {pickCopy(locale, 'Multi-select', '可多选')}
          </Text>
        )}
      </View>
      {/* It all fits on a phone. Only very large letters or a very low window make it move. */}
      <ScrollView
        key={step}
        alwaysBounceVertical={false}
        className="-mx-1 flex-1"
        contentContainerClassName={cn('p-1', isRoomy ? 'gap-6' : 'gap-3')}
      >
        {stage}
        <View
          role={multiSelect ? 'group' : 'radiogroup'}
          aria-label={[heading.prefix, heading.accent, heading.suffix].join('')}
          className={isRoomy ? 'gap-3.5' : 'gap-2'}
        >
          {cards.map(({ patch, ...card }) => (
            <SetupOptionCard
              key={card.testID}
              {...card}
              multiSelect={multiSelect}
              onPress={() => choose(patch)}
            />
          ))}
        </View>
      </ScrollView>
      <View style={setupStyles.footer}>
        <ContinueButton step={step} locale={locale} onPress={onContinue} />
      </View>
    </SetupPage>
  )
}

/**
 * The button is not tied to the answers, so it can be pressed without touching a card.
 */
function ContinueButton({
  step,
  locale,
  onPress,
}: {
  step: QuizStep
  locale: string
  onPress: () => void
}) {
  // The pain question leads into the try-out, the fourth part, so it has its own label and
  // feedback scene. The other steps share a label and put their own name in the scene.
  const [label, scene] =
    step === 'quiz-pain'
      ? [
          pickCopy(locale, 'See how mivelo fixes this', '看看 mivelo 怎么破局'),
          '进入 10 秒真片试玩 CTA',
        ]
      : [pickCopy(locale, 'Continue', '继续'), `问卷推进（${step}）`]
  return (
    <CourseAction
      testID={`magic-quiz-next-${step}`}
      label={label}
      onPressInSound={() => triggerOnboardingFeedback('commit', scene)}
      onPress={onPress}
    />
  )
}
