import { useState } from 'react'
import type { OnboardingFlowModel } from '@/learning/onboarding/useOnboarding'
import { useReminderPreferences } from '@/settings/reminders/useReminderPreferences'
import { useBackKey } from '@/ui/useBackKey'
import type { OnboardingLocale } from './answers/copy'
import {
  DEFAULT_MAGIC_ANSWERS,
  magicDailyWordsToMinutes,
  resolveVideoPoolTier,
} from './answers/magicAnswers'
import type { MagicAnswers } from './answers/magicAnswers'
import { resolveCourseEntryForMagicLevel } from './answers/resolveCourseEntryForMagicLevel'
import { MagicOnboardingLaunch } from './launch/MagicOnboardingLaunch'
import { MagicBlueprintScreen } from './MagicBlueprintScreen'
import { getPrimerPosterForTier } from './pool/clipPools'
import { NotificationSoftPrimerScreen } from './primer/NotificationSoftPrimerScreen'
import { MagicOnboardingQuizSteps } from './quiz/MagicOnboardingQuizSteps'
import type { LiveTrialBeat } from './try-out/LiveTrialBeat'
import { MagicLiveTrialStage } from './try-out/MagicLiveTrialStage'

type Props = {
  flow: Pick<OnboardingFlowModel, 'entryLevels' | 'commitMagicProgress'>
  locale: OnboardingLocale
  onLoginExisting: () => void
}

const STEPS = [
  'launch',
  'quiz-goal',
  'quiz-level',
  'quiz-pain',
  'live-stage',
  'quiz-pace',
  'notify-primer',
  'blueprint',
] as const
type Step = (typeof STEPS)[number]

const FIRST_BEAT: LiveTrialBeat = 'scroll-word'

/** The questionnaire. It lives in memory: the record is written once, when the plan is accepted. */
export function MagicOnboardingRunner({ flow, locale, onLoginExisting }: Props) {
  const [step, setStep] = useState<Step>('launch')
  const [answers, setAnswers] = useState(DEFAULT_MAGIC_ANSWERS)
  const [beat, setBeat] = useState(FIRST_BEAT)
  const [remindersAllowed, setRemindersAllowed] = useState(false)
  const { requestPermissionAndSync } = useReminderPreferences()

  const move = (offset: 1 | -1) => setStep(STEPS[STEPS.indexOf(step) + offset] ?? step)
  const onBack = () => move(-1)
  const goOn = () => {
    if (step === 'quiz-pain') setBeat(FIRST_BEAT)
    move(1)
  }
  const onChangeAnswers = (patch: Partial<MagicAnswers>) =>
    setAnswers((before) => ({ ...before, ...patch }))
  const decideOnReminders = ({ allowed }: { allowed: boolean }) => {
    setRemindersAllowed(allowed)
    if (allowed) {
      const wish = { dailyEnabled: true, dailyTime: answers.reminderTime, streakEnabled: true }
      requestPermissionAndSync(wish).catch(() => {}) // the settings offer them again
    }
    goOn()
  }
  useBackKey(step !== 'launch', onBack)

  const shared = { answers, locale, onBack }
  switch (step) {
    case 'launch':
      return (
        <MagicOnboardingLaunch locale={locale} onStart={goOn} onLoginExisting={onLoginExisting} />
      )
    case 'live-stage':
      return (
        <MagicLiveTrialStage
          {...shared}
          beat={beat}
          onChangeBeat={setBeat}
          onChangeAnswers={onChangeAnswers}
          onComplete={goOn}
        />
      )
    case 'notify-primer':
      return (
        <NotificationSoftPrimerScreen
          dailyWords={answers.dailyWords}
          reminderTime={answers.reminderTime}
          locale={locale}
          clipPoster={getPrimerPosterForTier(resolveVideoPoolTier(answers.level))}
          progress={6 / 7}
          onBack={onBack}
          onChangeReminderTime={(reminderTime) => onChangeAnswers({ reminderTime })}
          onAllow={() => decideOnReminders({ allowed: true })}
          onSkip={() => decideOnReminders({ allowed: false })}
        />
      )
    case 'blueprint':
      return (
        <MagicBlueprintScreen
          {...shared}
          notificationsEnabled={remindersAllowed}
          onContinue={() => acceptPlan(answers, flow)}
        />
      )
    default:
      return (
        <MagicOnboardingQuizSteps
          {...shared}
          step={step}
          onChangeAnswers={onChangeAnswers}
          onContinue={goOn}
        />
      )
  }
}

function acceptPlan({ goal, level, dailyWords }: MagicAnswers, flow: Props['flow']): void {
  flow.commitMagicProgress(
    {
      course: 'ja',
      ...resolveCourseEntryForMagicLevel(level, flow.entryLevels),
      motivations: [goal],
      dailyMinutes: magicDailyWordsToMinutes(dailyWords),
    },
    'plan-loaded',
  )
}
