import { createContext, useEffect, useMemo, useRef, useState } from 'react'
import type { ReactNode } from 'react'
import { useAuth, type AuthSession } from '@/account/AuthProvider'
import type { PathStage } from '@/course/model/coursePathPosition'
import { useLanguageCatalog } from '@/account/languageCatalog'
import type { InterfaceLanguageOption } from '@/i18n/languages'
import { deviceInterfaceLanguage, setInterfaceLanguage } from '@/i18n/translator'
import { markStartup } from '@/lib/startup/startupMilestones'
import { useAccountLearning, type AccountLearningResult } from './accountLearning'
import type { AccountLearning } from '@/learning/study/accountBootstrap'
import { resolveSupportLanguage } from '@/learning/study/supportLanguage'
import { useRequiredContext } from './useRequiredContext'
import { useSignOut } from './useSignOut'

/** What the first questions to a new learner have come to. */
export type OnboardingFlow = {
  /** Which side of the questions the learner is on, as long as nobody is signed in. */
  page: 'onboarding' | 'account'
  loading: boolean
  loadError: Error | null
  /** A failed save, else the load error. */
  error: Error | null
  retry: () => void
  /** The learner asked to sign in at the end. */
  wantsAccount: boolean
  supportLanguage?: string
  /** Where in the course the learner chose to begin. */
  startingPoint?: PathStage | null
}

export type LearningSetup = {
  authLoading: boolean
  requiresSignIn: boolean
  session: AuthSession | null
  onboarding: OnboardingFlow
  onboardingPage: OnboardingFlow['page']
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

// There are no questions yet: everybody comes straight to the main pages.
const ANSWERED: OnboardingFlow = {
  page: 'account',
  loading: false,
  loadError: null,
  error: null,
  retry: () => {},
  wantsAccount: false,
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
  const onboarding = ANSWERED
  const onboardingPage = session ? 'account' : onboarding.page
  const supportOptions = useLanguageCatalog()
  const [selectedLanguage, setSelectedSupportLanguage] = useState('')
  const supportLanguage = resolveSupportLanguage(
    selectedLanguage || onboarding.supportLanguage || deviceInterfaceLanguage(),
    supportOptions,
  )
  const mayLearn = onboardingPage === 'account' && !onboarding.loading && !onboarding.error
  const accountLearning = useAccountLearning({
    session: mayLearn ? session : null,
    supportLanguage,
  })
  const { state, defaultSupportLanguage } = accountLearning
  const learning = state.status === 'ready' ? state.learning : null
  const { signOutBusy, handleSignOut } = useSignOut(returnToShell)

  const chosenLanguage =
    learning?.supportLanguage ??
    defaultSupportLanguage ??
    (session ? undefined : onboarding.supportLanguage)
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

/** Whoever comes next must not land on a screen that the one before has opened. */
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
