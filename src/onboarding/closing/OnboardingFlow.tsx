/*
 * Shows one of two closing screens, chosen from the record's step alone, and hands each press to
 * the caller's callbacks. It saves nothing itself: `busy` and `error` come in from outside and are
 * folded into one `disabled` flag that both screens and the back key obey. The splash adds a timed
 * wait of its own before its button opens.
 */
import { useEffect, useState } from 'react'
import { Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { OnboardingRecord } from '@/lib/settings/onboardingRecord'
import { RetryNotice } from '@/onboarding/setup/RetryNotice'
import { SetupButton } from '@/onboarding/setup/SetupButton'
import { SetupPage } from '@/onboarding/setup/SetupPage'
import { SetupTopBar } from '@/onboarding/setup/SetupTopBar'
import { setupStyles, setupVisuals } from '@/onboarding/setup/setupVisuals'
import { BrandIcon } from '@/ui/BrandIcon'
import { pressOpacity } from '@/ui/pressFeedback'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useBackKey } from '@/ui/useBackKey'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { FoxSpeaks } from './FoxSpeaks'
import type { OnboardingEntryState } from './onboardingEntryState'

export type OnboardingFlowProps = {
  record: Pick<OnboardingRecord, 'step'>
  entry: OnboardingEntryState
  /** The record is being saved. */
  busy: boolean
  /**
   * Null, undefined and an empty string all count as no error.
   */
  error?: string | null
  onNext: () => void
  onBack: () => void
  onRetry: () => void
  onSignupCreate: () => void
  onFinish: () => void
}

/**
 * `disabled` is worked out once in `OnboardingFlow`, so the back key and the buttons can't
 * disagree.
 */
type StepProps = OnboardingFlowProps & { disabled: boolean }

/** The two screens after the questions: the sign-up wall, and the splash before the first lesson. */
export function OnboardingFlow(props: OnboardingFlowProps) {
  useTranslation()
  const isWall = props.record.step === 'signup-wall'
  // An error locks the ordinary buttons as well, which leaves `onRetry` as the way forward; it is
  // passed on without the flag.
  const disabled = props.busy || Boolean(props.error)
  // Taken even when it does nothing: it must not close the application so near the end.
  useBackKey(true, () => {
    // Only the wall has a way back. On the splash the key is taken and nothing follows.
    if (isWall && !disabled) props.onBack()
  })
  // Any step other than the wall ends up on the splash, so a new step needs its own case here.
  const Step = isWall ? SignUpWall : LessonSplash
  return (
    <SetupPage ground="canvas">
      <Step {...props} disabled={disabled} />
    </SetupPage>
  )
}

/**
 * Offers creating an account or putting it off; going on without one is plain `onNext`.
 */
function SignUpWall({ disabled, error, onBack, onRetry, onSignupCreate, onNext }: StepProps) {
  return (
    <>
      <SetupTopBar>
        <Pressable
          role="button"
          aria-label={t('返回')}
          aria-disabled={disabled}
          disabled={disabled}
          onPress={onBack}
          className="size-navigation-action items-center justify-center rounded-full bg-sheet"
          style={({ pressed }) => ({ opacity: pressOpacity({ pressed, disabled }) })}
        >
          <BrandIcon name="nav.chevron-left" size={nativeVisualTokens.iconSize.nav} weight="bold" />
        </Pressable>
      </SetupTopBar>
      <FoxSpeaks
        title={t('别弄丢你的学习进度！')}
        caption={t('创建一个账号，保存你的课程起点和生词本。')}
      />
      <View style={setupStyles.footerBorderless}>
        <RetryNotice error={error} onRetry={onRetry} />
        <SetupButton disabled={disabled} onPress={onSignupCreate}>
          {t('创建账号')}
        </SetupButton>
        <SetupButton variant="outline" disabled={disabled} onPress={onNext}>
          {t('稍后再说')}
        </SetupButton>
      </View>
    </>
  )
}

/**
 * Needs both the end of the wait and an unlocked page before `onFinish` can be pressed.
 */
function LessonSplash({ entry, busy, disabled, error, onRetry, onFinish }: StepProps) {
  const ready = useLessonReady()
  // Without a known start the title names the kana stage, so the sentence never has a gap.
  const stage = entry.selectedStart?.title ?? t('假名')
  // Used only while nothing is being saved; the saving label takes precedence over both of these.
  const idleLabel = ready ? t('开始学习') : t('正在准备片段…')
  return (
    <>
      <FoxSpeaks
        title={t('太棒了！准备好从「{{stage}}」开始第 1 课了吗？', { stage })}
        caption={
          ready ? t('第 1 课的视频片段准备好了，马上出发！') : t('正在为你准备第 1 课的视频片段…')
        }
      />
      <View style={setupStyles.footerBorderless}>
        <RetryNotice error={error} onRetry={onRetry} />
        <SetupButton disabled={disabled || !ready} onPress={onFinish}>
          {busy ? t('正在保存…') : idleLabel}
        </SetupButton>
      </View>
    </>
  )
}

/** A short pause before the first lesson. Nothing is loaded meanwhile. */
function useLessonReady(): boolean {
  const reducedMotion = useReducedMotion({ assumed: false })
  const [hasWaited, setHasWaited] = useState(false)
  useEffect(() => {
    // With reduced motion no timer starts, and the return value below is true at once.
    if (reducedMotion) return
    const timer = setTimeout(() => setHasWaited(true), setupVisuals.lessonReadyDelayMs)
    // Runs on unmount and when the motion setting changes. Resetting the flag makes a learner who
    // turns motion back on wait the full delay again, not inherit an earlier one.
    return () => {
      clearTimeout(timer)
      setHasWaited(false)
    }
  }, [reducedMotion])
  return reducedMotion || hasWaited
}
