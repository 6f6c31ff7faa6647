import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { View, type ViewProps } from 'react-native'
import { t } from '@/i18n/translator'
import { hasLessons } from '@/learning/onboarding/courseEntryLevels'
import type { OnboardingFlowModel } from '@/learning/onboarding/useOnboarding'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { loadNotificationsModule } from '@/platform/notifications'
import { useReminderPreferences } from '@/settings/reminders/useReminderPreferences'
import { cn } from '@/ui/classNames'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { useBackKey } from '@/ui/useBackKey'
import type { OnboardingLocale } from './answers/copy'
import {
  DEFAULT_MAGIC_ANSWERS,
  magicDailyWordsToMinutes,
  resolveVideoPoolTier,
} from './answers/magicAnswers'
import type { MagicAnswers } from './answers/magicAnswers'
import { getLevelOptions } from './answers/options'
import { resolveCourseEntryForMagicLevel } from './answers/resolveCourseEntryForMagicLevel'
import { MagicOnboardingLaunch } from './launch/MagicOnboardingLaunch'
import { MagicBlueprintScreen } from './MagicBlueprintScreen'
import { getPrimerPosterForTier } from './pool/clipPools'
import { NotificationSoftPrimerScreen } from './primer/NotificationSoftPrimerScreen'
import { MagicOnboardingQuizSteps } from './quiz/MagicOnboardingQuizSteps'
import { levelPatch } from './quiz/selectionRules'
import { RetryNotice } from './setup/RetryNotice'
import type { LiveTrialBeat } from './try-out/LiveTrialBeat'
import { MagicLiveTrialStage } from './try-out/MagicLiveTrialStage'

type Props = {
  flow: Pick<
    OnboardingFlowModel,
    'entryLevels' | 'commitMagicProgress' | 'dropFailedSave' | 'saving' | 'retry'
  >
  locale: OnboardingLocale
  saveError: string | null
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

/** Without a notification service, the step that asks for its permission is left out. */
const shownSteps = () =>
  STEPS.filter((step) => step !== 'notify-primer' || loadNotificationsModule())

const FIRST_BEAT: LiveTrialBeat = 'scroll-word'

/** Preselected for a learner whose goal is to start from zero. */
const FROM_ZERO = levelPatch(getLevelOptions('en').find(({ id }) => id === 'nothing')!)

/** The longest time between the two taps of a double tap. */
const DOUBLE_TAP_MS = 300

/**
 * The questionnaire. It lives in memory, also while the connection is lost: the record is written once,
 * when the plan is accepted.
 */
export function MagicOnboardingRunner({ flow, locale, saveError, onLoginExisting }: Props) {
  const [step, setStep] = useUnfinished<Step>('onboarding-step', () => 'launch')
  const [answers, setAnswers] = useUnfinished('onboarding-answers', () => DEFAULT_MAGIC_ANSWERS)
  const [beat, setBeat] = useUnfinished('onboarding-try-out', () => FIRST_BEAT)
  const [remindersAllowed, setRemindersAllowed] = useUnfinished('onboarding-reminders', () => false)
  const { value: reminders, requestPermissionAndSync, update } = useReminderPreferences()
  const isNew = useIsNew(step)
  const secondTap = useSecondTap(step)

  // Without a course there is no place in it for the answers, and the record would lose the level.
  const hasCourse = flow.entryLevels.some(hasLessons)
  const [isAcceptedEarly, setAcceptedEarly] = useState(false)
  const acceptAfterAll = useEffectEvent(() => acceptPlan(answers, flow))
  useEffect(() => {
    if (isAcceptedEarly && hasCourse) acceptAfterAll()
  }, [isAcceptedEarly, hasCourse])
  const error = isAcceptedEarly && !hasCourse ? t('课程还没有准备好，请稍后重试。') : saveError

  const move = (offset: 1 | -1) => {
    const steps = shownSteps()
    setStep(steps[steps.indexOf(step) + offset] ?? step)
  }
  const onBack = () => {
    if (step === 'blueprint') {
      if (flow.saving) return
      flow.dropFailedSave()
      setAcceptedEarly(false)
    }
    move(-1)
  }
  const goOn = () => {
    if (step === 'quiz-goal' && answers.goal === 'zero') onChangeAnswers(FROM_ZERO)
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
    } else if (reminders.dailyEnabled || reminders.streakEnabled) {
      // They may also have been allowed before the application was closed.
      update({ dailyEnabled: false, streakEnabled: false }).catch(() => {})
    }
    goOn()
  }
  useBackKey(step !== 'launch', onBack)

  const shared = { answers, locale, onBack }
  // The buttons of two screens lie over each other: the second tap would press what nobody has read.
  return (
    <View className={cn('flex-1', isNew && 'pointer-events-none')} {...secondTap}>
      {screen()}
      {error !== null && (
        <SafeAreaView edges={['bottom', 'left', 'right']}>
          <View className="px-page pb-3">
            <RetryNotice error={error} onRetry={flow.retry} />
          </View>
        </SafeAreaView>
      )}
    </View>
  )

  function screen() {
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
            isRefused={error !== null}
            onContinue={() => (hasCourse ? acceptPlan(answers, flow) : setAcceptedEarly(true))}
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
}

/**
 * Refuses a touch that follows too soon on the one that has brought this step. It goes by the times of
 * the touches: a busy device may hand one on when the step has long been drawn.
 */
function useSecondTap(
  step: Step,
): Pick<ViewProps, 'onStartShouldSetResponderCapture' | 'onTouchEndCapture'> {
  const lastTouch = useRef(-Infinity)
  const stepTouch = useRef(-Infinity)
  const isRefused = useRef(false)
  useLayoutEffect(() => void (stepTouch.current = lastTouch.current), [step])
  return {
    onStartShouldSetResponderCapture({ nativeEvent: { timestamp } }) {
      lastTouch.current = timestamp
      isRefused.current = timestamp - stepTouch.current < DOUBLE_TAP_MS
      return isRefused.current
    },
    // A browser makes a click of each touch, whoever responds to it.
    onTouchEndCapture(event) {
      if (isRefused.current) event.preventDefault()
    },
  }
}

/** For a moment after the step has been drawn. */
function useIsNew(step: Step): boolean {
  const [seen, setSeen] = useState(step)
  useEffect(() => {
    const timer = setTimeout(() => setSeen(step), DOUBLE_TAP_MS)
    return () => clearTimeout(timer)
  }, [step])
  return seen !== step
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
