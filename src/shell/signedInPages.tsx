import { useIsFocused, useNavigation, useRouter } from 'expo-router'
import { memo, useDeferredValue, useState } from 'react'
import { useCourses } from '@/course/content/CourseProvider'
import { YoutubeImmersionController } from '@/immersion/YoutubeImmersionController'
import { useCenterActive, useLearningNavigation } from '@/learning/app/LearningNavigation'
import { useLearningActions } from '@/learning/app/LearningFlow'
import { useLearningSetup } from '@/learning/app/LearningSetup'
import { useLearningCenter, useLearningStreak } from '@/learning/app/AuxiliaryData'
import { asPublicId } from '@/lib/ids/publicIds'
import { useStartupSettled } from '@/lib/startup/startupMilestones'
import { useMyLearning } from '@/profile/useMyLearning'
import { useStableActions } from '@/ui/useStableActions'
import { LearningPathController, MyLearning, StudyOverviewController } from './lazy/lazyScreens'
import type { LearningShellProps, TabPageSlots } from './tabs/LearningShell'

/** The pages beside the home page, each joined to the learning state. Made once, not at each draw. */
export const SIGNED_IN_PAGES: LearningShellProps['otherContent'] = {
  path: <PathPage />,
  center: (slots) => <CenterPage {...slots} />,
  immersion: (slots) => <ImmersionPage {...slots} />,
  account: <AccountPage />,
}

// Each switch of tabs reaches the pages below. These two are drawn only when it concerns them.
const Path = memo(LearningPathController)
const StudyOverview = memo(StudyOverviewController)

function PathPage() {
  const router = useRouter()
  const navigation = useNavigation()
  const isFocused = useIsFocused()
  const { activeTab } = useLearningNavigation()
  const { leaveReview, ready } = useCourses()
  const isWanted = useIsPathWanted({ isShown: activeTab === 'path', ready })
  const { enter } = useStableActions({
    // A lesson takes a while to get ready, and must not open behind a screen that came meanwhile.
    enter: () => (navigation.isFocused() ? router.navigate('/lesson') : leaveReview()),
  })
  if (!isWanted) return null
  return <Path active={activeTab === 'path' && isFocused} onEnter={enter} />
}

/**
 * A browser opens on the path. Whoever leaves it before it has anything to show doesn't wait for it
 * to be drawn behind their page: it comes when start-up has settled, or when they return.
 */
function useIsPathWanted({ isShown, ready }: { isShown: boolean; ready: boolean }): boolean {
  const settled = useDeferredValue(useStartupSettled())
  const [wasSeen, setSeen] = useState(false)
  if (isShown && ready && !wasSeen) setSeen(true)
  return isShown || wasSeen || settled
}

const CenterPage = memo(function CenterPage({ bottomSpace, onCoveredChange }: TabPageSlots) {
  const spaceId = useLearningSetup().learning?.scopeId
  const active = useCenterActive()
  const center = useLearningCenter()
  const { openFeed } = useLearningActions()
  const { manageBooksNonce } = useLearningNavigation()
  const { playWord } = useStableActions({
    playWord: (id: string) => void openFeed({ identityId: asPublicId('idn_', id) ?? id }),
  })
  if (!spaceId) return null
  return (
    <StudyOverview
      key={spaceId}
      spaceId={spaceId}
      center={center}
      onPlayWord={playWord}
      rootBottomSpace={bottomSpace}
      active={active}
      manageBooksNonce={manageBooksNonce}
      onCoveredChange={onCoveredChange}
    />
  )
})

const ImmersionPage = memo(function ImmersionPage({ bottomSpace, onCoveredChange }: TabPageSlots) {
  const isFocused = useIsFocused()
  const { activeTab } = useLearningNavigation()
  const { learning, supportLanguage } = useLearningSetup()
  const streak = useLearningStreak().data
  return (
    <YoutubeImmersionController
      active={activeTab === 'immersion' && isFocused}
      spaceId={learning?.scopeId ?? null}
      supportLanguage={supportLanguage}
      streakCount={streak?.current ?? null}
      bottomSpace={bottomSpace}
      onCoveredChange={onCoveredChange}
    />
  )
})

function AccountPage() {
  const router = useRouter()
  const { openFeed, openLearningMode } = useLearningActions()
  return (
    <MyLearning
      {...useMyLearning()}
      onStartLearning={() => void openLearningMode('free')}
      onSettings={() => router.push('/settings')}
      onStreak={() => router.push('/streak')}
      onOpenClip={(clipId) => void openFeed(clipId)}
    />
  )
}
