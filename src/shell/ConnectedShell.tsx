import { useIsFocused } from 'expo-router'
import { useCourses } from '@/course/content/CourseProvider'
import { LearningFeedController } from '@/feed/home/LearningFeedController'
import { useLearningNavigation, useNavigationActions } from '@/learning/app/LearningNavigation'
import { useLearningPresentation } from '@/learning/app/LearningFlow'
import { useLearningSetup } from '@/learning/app/LearningSetup'
import { useStartupSettled } from '@/lib/startup/startupMilestones'
import { useProfileClipsPrefetch } from '@/profile/saved/useProfileClips'
import { SIGNED_IN_PAGES } from './signedInPages'
import { LearningShell } from './tabs/LearningShell'

const HOME_PAGE = <LearningFeedController />

/** What a signed-in learner sees. */
export function ConnectedShell() {
  const { activeTab } = useLearningNavigation()
  const { setActiveTab } = useNavigationActions()
  const { awaitingFirstClip, firstClipPending } = useLearningPresentation()
  const { loadingLesson } = useCourses()
  const { learning } = useLearningSetup()
  const settled = useStartupSettled()
  useProfileClipsPrefetch(settled && learning ? learning.scopeId : null)
  return (
    <LearningShell
      activeTab={activeTab}
      onTabChange={setActiveTab}
      focused={useIsFocused()}
      preparePages={settled}
      starting={activeTab === 'home' && (awaitingFirstClip || firstClipPending)}
      showNavigation
      navigationDisabled={activeTab === 'path' && loadingLesson}
      learningContent={HOME_PAGE}
      otherContent={SIGNED_IN_PAGES}
    />
  )
}
