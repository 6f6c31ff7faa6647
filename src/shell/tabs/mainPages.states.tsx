import type { ReactNode } from 'react'
import { View } from 'react-native'
import { GuestFeedController } from '@/feed/guest/GuestFeedController'
import { LearningFeedController } from '@/feed/home/LearningFeedController'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { LearningCenterHome } from '@/vocabulary/home/LearningCenterHome'
import { SAMPLE_HOME } from '@/vocabulary/samples.fixture'
import { useGuestPages } from '@/shell/guest/useGuestPages'
import { SIGNED_IN_PAGES } from '@/shell/signedInPages'
import { LearningShell, type LearningShellProps } from './LearningShell'
import { LEARNING_TABS } from './learningTabs'
import type { LearningTab } from '@/learning/app/LearningNavigation'

const nothing = () => {}

type ShellProps = {
  tab: LearningTab
  home: ReactNode
  pages: LearningShellProps['otherContent']
}
const Shell = ({ tab, home, pages }: ShellProps) => (
  <View className="-mx-page h-[600px]">
    <LearningShell
      activeTab={tab}
      onTabChange={nothing}
      focused={false}
      showNavigation
      navigationDisabled={false}
      learningContent={home}
      otherContent={pages}
    />
  </View>
)

function Guest({ tab }: { tab: LearningTab }) {
  const pages = useGuestPages({
    activeTab: tab,
    isShown: false,
    supportLanguage: 'en',
    onTabChange: nothing,
    requireAccount: nothing,
  })
  const home = (
    <GuestFeedController
      supportLanguage="en"
      visible={false}
      onSignIn={nothing}
      onVisualReady={nothing}
    />
  )
  return <Shell tab={tab} home={home} pages={pages} />
}

const LEARNER_PAGES: LearningShellProps['otherContent'] = {
  ...SIGNED_IN_PAGES,
  // Signed out, there is no place to learn, and the joined page is empty.
  center: <LearningCenterHome {...SAMPLE_HOME} />,
}
const Learner = ({ tab }: { tab: LearningTab }) => (
  <Shell tab={tab} home={<LearningFeedController />} pages={LEARNER_PAGES} />
)

const statesOf = (who: string, Shown: typeof Guest) =>
  LEARNING_TABS.map(([tab]) => [`${tab}, for ${who}`, () => <Shown tab={tab} />] as const)

export const mainPagesStates: ComponentStates = {
  name: 'Main pages',
  states: Object.fromEntries([...statesOf('a guest', Guest), ...statesOf('a learner', Learner)]),
}
