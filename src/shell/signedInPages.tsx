import { useIsFocused, useNavigation, useRouter } from 'expo-router'
import { memo } from 'react'
import { useCourses } from '@/course/content/CourseProvider'
import { LearningPathController } from '@/course/path/LearningPathController'
import { YoutubeImmersionController } from '@/immersion/YoutubeImmersionController'
import {
  useAccountVisible,
  useCenterActive,
  useLearningNavigation,
} from '@/learning/app/LearningNavigation'
import { useLearningSetup } from '@/learning/app/LearningSetup'
import { useLearningStreak } from '@/learning/app/AuxiliaryData'
import { signInKit } from '@/platform/sign-in-kit'
import { MyLearning } from '@/profile/MyLearning'
import { StudyOverviewController } from '@/vocabulary/StudyOverviewController'
import type { LearningShellProps, TabPageSlots } from './tabs/LearningShell'

/** The pages beside the home page, each joined to the learning state. Made once, not at each draw. */
export const SIGNED_IN_PAGES: LearningShellProps['otherContent'] = {
  path: <PathPage />,
  center: (slots) => <CenterPage {...slots} />,
  immersion: (slots) => <ImmersionPage {...slots} />,
  account: <AccountPage />,
}

function PathPage() {
  const router = useRouter()
  const navigation = useNavigation()
  const isFocused = useIsFocused()
  const { activeTab } = useLearningNavigation()
  const { leaveReview } = useCourses()
  // A lesson takes a while to get ready, and must not open behind a screen that came meanwhile.
  const enter = () => (navigation.isFocused() ? router.navigate('/lesson') : leaveReview())
  return <LearningPathController active={activeTab === 'path' && isFocused} onEnter={enter} />
}

const CenterPage = memo(function CenterPage({ bottomSpace, onCoveredChange }: TabPageSlots) {
  const spaceId = useLearningSetup().learning?.scopeId
  const active = useCenterActive()
  const { manageBooksNonce } = useLearningNavigation()
  if (!spaceId) return null
  return (
    <StudyOverviewController
      key={spaceId}
      spaceId={spaceId}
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
  const active = useAccountVisible()
  const { session } = useLearningSetup()
  const { user } = signInKit.useSignInKit()
  return (
    <MyLearning
      active={active}
      name={displayName(user?.firstName, session?.user.email)}
      avatarUrl={user?.imageUrl ?? undefined}
      onSettings={() => router.push('/settings')}
    />
  )
}

/** The first name, or what stands before the @ of the address. */
const displayName = (firstName?: string | null, email = ''): string =>
  firstName || email.split('@')[0]!
