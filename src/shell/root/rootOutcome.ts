import type { LearningSetup } from '@/learning/app/LearningSetup'

export type RootSituation = Pick<
  LearningSetup,
  'authLoading' | 'requiresSignIn' | 'session' | 'onboardingPage'
> & {
  onboarding: Pick<LearningSetup['onboarding'], 'loading' | 'loadError' | 'error' | 'wantsAccount'>
  account: LearningSetup['accountLearning']['state']
  /** The page's address asks for the application as a guest sees it. */
  asksForGuestApp: boolean
}

export type RootOutcome =
  | { screen: 'browser-guest' }
  | { screen: 'guest'; initialAuthentication: boolean }
  | { screen: 'awaiting' }
  | { screen: 'onboarding' }
  | { screen: 'onboarding-error'; error: Error }
  | { screen: 'account-error'; error: Error }
  | { screen: 'shell' }

/** What fills the screen. Several conditions can hold at once: the first one decides. */
export function rootOutcome(situation: RootSituation): RootOutcome {
  const { authLoading, session, onboarding, onboardingPage, account } = situation
  if (situation.asksForGuestApp && !authLoading && !session) return { screen: 'browser-guest' }

  // Whoever has learned on this device before is past onboarding.
  if (onboarding.loading && account.status !== 'ready') return { screen: 'awaiting' }
  // While the questions are on the screen, they show themselves what could not be saved.
  const onboardingError =
    onboarding.loadError ?? (onboardingPage === 'account' ? onboarding.error : null)
  if (onboardingError) return { screen: 'onboarding-error', error: onboardingError }

  if (authLoading) return { screen: 'awaiting' }
  if (onboardingPage === 'onboarding') return { screen: 'onboarding' }
  if (!session) {
    const initialAuthentication = situation.requiresSignIn || onboarding.wantsAccount
    return { screen: 'guest', initialAuthentication }
  }

  if (account.status === 'error') return { screen: 'account-error', error: account.error }
  return { screen: account.status === 'ready' ? 'shell' : 'awaiting' }
}
