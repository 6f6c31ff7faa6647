import { useIsFocused } from 'expo-router'
import { LearningFeedController } from '@/feed/home/LearningFeedController'
import { useLearningNavigation, useNavigationActions } from '@/learning/app/LearningNavigation'
import { useStartupSettled } from '@/lib/startup/startupMilestones'
import { SIGNED_IN_PAGES } from './signedInPages'
import { LearningShell } from './tabs/LearningShell'

const HOME_PAGE = <LearningFeedController />

/** What a signed-in learner sees. */
export function ConnectedShell() {
  const { activeTab } = useLearningNavigation()
  const { setActiveTab } = useNavigationActions()
  return (
    <LearningShell
      activeTab={activeTab}
      onTabChange={setActiveTab}
      focused={useIsFocused()}
      preparePages={useStartupSettled()}
      showNavigation
      navigationDisabled={false}
      learningContent={HOME_PAGE}
      otherContent={SIGNED_IN_PAGES}
    />
  )
}
