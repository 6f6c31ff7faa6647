/*
 * Chooses the screen for the current step of the onboarding record and lays the sign-in window
 * beside it. The record comes in with `flow`, and the screens change it through the flow's own
 * functions, so a new step returns here as a new render. Signing in and continuing after a plan
 * are left to two hooks that share the same flow.
 */
import { useEffect } from 'react'
import { View } from 'react-native'
import { SignInWindow } from '@/account/SignInWindow'
import { t, useTranslation } from '@/i18n/translator'
import type { OnboardingFlowModel } from '@/learning/onboarding/useOnboarding'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { StartupContent } from '@/ui/startup/StartupContent'
import { copyLanguage, normalizeOnboardingLocale } from './answers/copy'
import { onboardingEntryState } from './closing/onboardingEntryState'
import { OnboardingFlow } from './closing/OnboardingFlow'
import { PlanAccepted } from './closing/PlanAccepted'
import { useContinuation } from './closing/useContinuation'
import { useSignIn } from './closing/useSignIn'
import { releaseOnboardingAudio } from './feedback/cuePlayers'
import { MagicOnboardingRunner } from './MagicOnboardingRunner'

export type OnboardingControllerProps = { flow: OnboardingFlowModel; signedIn: boolean }

/** Everything that a new learner sees, by the step of the onboarding record. */
export function OnboardingController({ flow, signedIn }: OnboardingControllerProps) {
  useTranslation()
  // The function is handed over as the effect's cleanup, so it runs when the controller unmounts,
  // not when it mounts.
  useEffect(() => releaseOnboardingAudio, [])
  const signIn = useSignIn(signedIn, flow.next)
  const { lacksLessons } = useContinuation(flow, signedIn)
  const { record, retry } = flow
  const locale = normalizeOnboardingLocale(record.supportLanguage)
  const writtenIn = { lang: copyLanguage(locale) }
  const saveError = optionalErrorMessage(flow.saveError, '无法保存本机选择记录。')
  // A failed save goes before the missing lessons. The questionnaire gets `saveError` alone, since
  // it words the lack of a course itself, and only after the plan was accepted.
  const error = saveError ?? (lacksLessons ? t('课程还没有准备好，请稍后重试。') : null)

  function screen() {
    switch (record.step) {
      case 'plan-loaded':
        return <PlanAccepted error={error} onRetry={retry} />
      case 'signup-wall':
      case 'lesson-splash':
        return (
          <OnboardingFlow
            record={record}
            entry={onboardingEntryState(flow.entryLevels, record.answers)}
            busy={flow.saving}
            error={error}
            onNext={flow.next}
            onBack={flow.back}
            onRetry={retry}
            onSignupCreate={signIn.createAccount}
            onFinish={() => flow.complete(false)}
          />
        )
      // Any step not named above leads to the questionnaire, which keeps its own place in memory.
      default:
        return (
          <View className="flex-1 bg-sheet" {...writtenIn}>
            <MagicOnboardingRunner
              flow={flow}
              locale={locale}
              saveError={saveError}
              onLoginExisting={signIn.openForExisting}
            />
          </View>
        )
    }
  }

  // The window stands outside `screen()`, so a change of step doesn't unmount it.
  return (
    <StartupContent>
      {screen()}
      <SignInWindow
        visible={signIn.isSheetOpen}
        onAuthenticated={signIn.onAuthenticated}
        onClose={signIn.close}
      />
    </StartupContent>
  )
}
