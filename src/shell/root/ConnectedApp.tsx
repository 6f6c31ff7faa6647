import { useIsFocused } from 'expo-router'
import { useLayoutEffect } from 'react'
import { browserApp } from '@/config/appEnvironment'
import { ClipAwaitingCanvas } from '@/feed/pager/ClipAwaitingCanvas'
import { useTranslation } from '@/i18n/translator'
import { useNavigationActions } from '@/learning/app/LearningNavigation'
import { useLearningSetup } from '@/learning/app/LearningSetup'
import {
  contentPreparationLabel,
  useContentPreparation,
} from '@/learning/content/contentPreparation'
import { addressQuery } from '@/platform/page-address'
import { ServiceErrorScreen } from '@/ui/errors/ServiceErrorScreen'
import { ConnectedShell } from '@/shell/ConnectedShell'
import { AnonymousApp } from '@/shell/guest/AnonymousApp'
import { OnboardingController } from '@/shell/lazy/lazyScreens'
import { rootOutcome } from './rootOutcome'
import { useFeedLink } from './useFeedLink'

/** The root route: what the learner sees first, and comes back to when every other screen is closed. */
export function ConnectedApp() {
  useTranslation()
  useFeedLink()
  useShellFocusReport()
  const setup = useLearningSetup()
  const { onboarding, accountLearning, supportLanguage } = setup
  const outcome = rootOutcome({
    ...setup,
    account: accountLearning.state,
    asksForGuestApp: browserApp && addressQuery('app') === 'app',
  })
  // Each outcome is a screen of its own: the key lets none take over what another has left behind.
  switch (outcome.screen) {
    case 'browser-guest':
      return <AnonymousApp key={outcome.screen} supportLanguage={supportLanguage} />
    case 'guest':
      return (
        <AnonymousApp
          key={outcome.screen}
          supportLanguage={supportLanguage}
          initialAuthentication={outcome.initialAuthentication}
        />
      )
    case 'awaiting':
      return <Awaiting />
    case 'onboarding':
      return <OnboardingController flow={onboarding} signedIn={setup.session !== null} />
    case 'onboarding-error':
      return (
        <ServiceErrorScreen
          key={outcome.screen}
          error={outcome.error}
          onRetry={onboarding.retry}
          onStartOver={onboarding.unreadable ? onboarding.startOver : undefined}
        />
      )
    case 'account-error':
      return (
        <ServiceErrorScreen
          key={outcome.screen}
          error={outcome.error}
          onRetry={() => void accountLearning.reload()}
          onSignOut={() => void setup.handleSignOut()}
        />
      )
    case 'shell':
      return <ConnectedShell />
  }
}

function Awaiting() {
  return <ClipAwaitingCanvas statusLabel={contentPreparationLabel(useContentPreparation())} />
}

/** Pages in the shell count as hidden while another screen lies over it. */
function useShellFocusReport(): void {
  const isFocused = useIsFocused()
  const { setShellFocused } = useNavigationActions()
  useLayoutEffect(() => setShellFocused(isFocused), [isFocused, setShellFocused])
}
