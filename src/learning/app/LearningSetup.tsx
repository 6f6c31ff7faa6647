import { createContext, useEffect, useMemo, useRef, useState } from 'react'
import type { ReactNode } from 'react'
import { useAuth, type AuthSession } from '@/account/AuthProvider'
import { useLanguageCatalog } from '@/account/languageCatalog'
import type { InterfaceLanguageOption } from '@/i18n/languages'
import { setInterfaceLanguage } from '@/i18n/translator'
import { useOnboarding, type OnboardingFlowModel } from '@/learning/onboarding/useOnboarding'
import { markStartup } from '@/lib/startup/startupMilestones'
import { useAccountLearning, type AccountLearningResult } from './accountLearning'
import type { AccountLearning } from '@/learning/study/accountBootstrap'
import { resolveSupportLanguage } from '@/learning/study/supportLanguage'
import { useRequiredContext } from './useRequiredContext'
import { useSignOut } from './useSignOut'

export type LearningSetup = {
  authLoading: boolean
  requiresSignIn: boolean
  session: AuthSession | null
  onboarding: OnboardingFlowModel
  onboardingPage: OnboardingFlowModel['page']
  supportOptions: readonly InterfaceLanguageOption[]
  supportLanguage: string
  setSelectedSupportLanguage: (languageTag: string) => void
  accountLearning: AccountLearningResult
  learning: AccountLearning | null
  /** Closes every screen that was opened over the main pages. */
  returnToShell: () => void
  signOutBusy: boolean
  handleSignOut: () => Promise<void>
}

const SetupContext = createContext<LearningSetup | null>(null)

/** Who learns, where, and in which language. */
export function SetupProvider({
  returnToShell,
  children,
}: {
  returnToShell: () => void
  children?: ReactNode
}) {
  const { loading: authLoading, requiresSignIn, session } = useAuth()
  const onboarding = useOnboarding()
  // Signing in skips onboarding's questions. A learner who has answered them gets the closing steps.
  const onboardingPage = session && !onboarding.inClosingSteps ? 'account' : onboarding.page
  const supportOptions = useLanguageCatalog()
  const [selectedLanguage, setSelectedSupportLanguage] = useState('')
  const supportLanguage = resolveSupportLanguage(
    selectedLanguage || onboarding.preferences.supportLanguage,
    supportOptions,
  )
  const mayLearn = onboardingPage === 'account' && !onboarding.error
  const accountLearning = useAccountLearning({
    session: mayLearn ? session : null,
    supportLanguage,
    waiting: onboarding.loading,
  })
  const { state, defaultSupportLanguage } = accountLearning
  const learning = state.status === 'ready' ? state.learning : null
  const { signOutBusy, handleSignOut } = useSignOut(returnToShell)

  // A record that isn't loaded speaks the device's language. Every change of language loads it
  // anew, so following that would never end.
  const isGuestKnown = !session && !onboarding.loading && !onboarding.loadError
  const chosenLanguage =
    learning?.supportLanguage ??
    defaultSupportLanguage ??
    (isGuestKnown ? onboarding.preferences.supportLanguage : undefined)
  useEffect(() => {
    if (chosenLanguage) setInterfaceLanguage(chosenLanguage)
  }, [chosenLanguage, supportOptions, state.status])
  useEffect(() => {
    if (learning) markStartup('account_learning_ready')
  }, [learning])
  useReturnAfterAccountChange(authLoading, session?.user.id, returnToShell)

  const setup = useMemo<LearningSetup>(
    () => ({
      authLoading,
      requiresSignIn,
      session,
      onboarding,
      onboardingPage,
      supportOptions,
      supportLanguage,
      setSelectedSupportLanguage,
      accountLearning,
      learning,
      returnToShell,
      signOutBusy,
      handleSignOut,
    }),
    [
      authLoading,
      requiresSignIn,
      session,
      onboarding,
      onboardingPage,
      supportOptions,
      supportLanguage,
      accountLearning,
      learning,
      returnToShell,
      signOutBusy,
      handleSignOut,
    ],
  )
  return <SetupContext value={setup}>{children}</SetupContext>
}

export const useLearningSetup = (): LearningSetup => useRequiredContext(SetupContext)

export type ReadyLearningApp = {
  app: LearningSetup
  learning: AccountLearning
  user: AuthSession['user']
}

/** Null until somebody is signed in and has a place to learn. */
export function useReadyLearningApp(): ReadyLearningApp | null {
  const app = useLearningSetup()
  const { session, learning } = app
  return useMemo(
    () => (session && learning ? { app, learning, user: session.user } : null),
    [app, session, learning],
  )
}

/**
 * After a change of account, the new learner must not land on a screen that the last one opened.
 */
function useReturnAfterAccountChange(
  authLoading: boolean,
  userId: string | undefined,
  returnToShell: () => void,
): void {
  const seen = useRef<{ userId: string | undefined } | null>(null)
  useEffect(() => {
    if (authLoading) return
    if (seen.current && seen.current.userId !== userId) returnToShell()
    seen.current = { userId }
  }, [authLoading, userId, returnToShell])
}
