import { useIsFocused } from 'expo-router'
import { useCourses } from '@/course/content/CourseProvider'
import { LearningFeedController } from '@/feed/home/LearningFeedController'
import { useLearningNavigation, useNavigationActions } from '@/learning/app/LearningNavigation'
import { useLearningPresentation } from '@/learning/app/LearningFlow'
import { useStartupSettled } from '@/lib/startup/startupMilestones'
import { SIGNED_IN_PAGES } from './signedInPages'
import { LearningShell } from './tabs/LearningShell'

const HOME_PAGE = <LearningFeedController />

/** What a signed-in learner sees. */
export function ConnectedShell() {
  const { activeTab } = useLearningNavigation()
  const { setActiveTab } = useNavigationActions()
  const { awaitingFirstClip, firstClipPending } = useLearningPresentation()
  const { loadingLesson } = useCourses()
  return (
    <LearningShell
      activeTab={activeTab}
      onTabChange={setActiveTab}
      focused={useIsFocused()}
      preparePages={useStartupSettled()}
      starting={activeTab === 'home' && (awaitingFirstClip || firstClipPending)}
      showNavigation
      navigationDisabled={activeTab === 'path' && loadingLesson}
      learningContent={HOME_PAGE}
      otherContent={SIGNED_IN_PAGES}
    />
  )
}
