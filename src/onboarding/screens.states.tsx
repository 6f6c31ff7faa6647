/*
 * Lists named states of the onboarding screens for the component gallery. Every state is a
 * function, so its screen is built, and its language read, when the gallery calls it and not when
 * the module loads. The answers are fixed and the callbacks do nothing, so pressing a card or
 * button leads nowhere.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { interfaceLanguage, t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { normalizeOnboardingLocale } from './answers/copy'
import { DEFAULT_MAGIC_ANSWERS } from './answers/magicAnswers'
import { OnboardingFlow } from './closing/OnboardingFlow'
import type { OnboardingFlowProps } from './closing/OnboardingFlow'
import { PlanAccepted } from './closing/PlanAccepted'
import { getPrimerPosterForTier } from './pool/clipPools'
import { NotificationSoftPrimerScreen } from './primer/NotificationSoftPrimerScreen'
import { MagicOnboardingQuizSteps } from './quiz/MagicOnboardingQuizSteps'
import type { QuizStep } from './quiz/questions'

const nothing = () => {}
/**
 * A function rather than a value, so that a change of interface language shows the next time a
 * state is built.
 */
const locale = () => normalizeOnboardingLocale(interfaceLanguage())
/**
 * The fixed height gives the screens, which stretch to fill their parent, something to fill.
 */
const phone = (screen: ReactNode) => <View className="-mx-page h-160">{screen}</View>

/**
 * Takes the step first and returns the state function, so the list below stays one line for each
 * question.
 */
const question = (step: QuizStep) => () =>
  phone(
    <MagicOnboardingQuizSteps
      step={step}
      answers={DEFAULT_MAGIC_ANSWERS}
      locale={locale()}
      onChangeAnswers={nothing}
      onBack={nothing}
      onContinue={nothing}
    />,
  )

export const questionStates: ComponentStates = {
  name: 'MagicOnboardingQuizSteps',
  states: {
    goal: question('quiz-goal'),
    level: question('quiz-level'),
    pain: question('quiz-pain'),
    pace: question('quiz-pace'),
  },
}

/**
 * The first state shows the optional parts, with the bar at 6/7, one part after the pace
 * question's 5/7.
 */
export const primerStates: ComponentStates = {
  name: 'NotificationSoftPrimerScreen',
  states: {
    'in the questionnaire': () =>
      phone(
        <NotificationSoftPrimerScreen
          locale={locale()}
          dailyWords={10}
          clipPoster={getPrimerPosterForTier('T1_intro')}
          progress={6 / 7}
          onBack={nothing}
          onAllow={nothing}
          onSkip={nothing}
        />,
      ),
    // Without onBack and progress there is no top bar, and without a word count or poster those
    // parts drop out as well.
    alone: () =>
      phone(<NotificationSoftPrimerScreen locale={locale()} onAllow={nothing} onSkip={nothing} />),
  },
}

/**
 * The given record and error are spread over the props shared by these states.
 */
const closing = (props: Pick<OnboardingFlowProps, 'record' | 'error'>) =>
  phone(
    <OnboardingFlow
      entry={{}}
      busy={false}
      onNext={nothing}
      onBack={nothing}
      onRetry={nothing}
      onSignupCreate={nothing}
      onFinish={nothing}
      {...props}
    />,
  )

/**
 * The last state renders PlanAccepted directly, because its error belongs to that screen and not
 * to the flow's record.
 */
export const closingStates: ComponentStates = {
  name: 'OnboardingFlow',
  states: {
    'sign-up wall': () => closing({ record: { step: 'signup-wall' } }),
    'a failed save': () =>
      closing({ record: { step: 'signup-wall' }, error: t('无法保存本机选择记录。') }),
    'lesson splash': () => closing({ record: { step: 'lesson-splash' } }),
    'a course without lessons': () =>
      phone(<PlanAccepted error={t('课程还没有准备好，请稍后重试。')} onRetry={nothing} />),
  },
}
