import { View } from 'react-native'
import { ClipAwaitingCanvas } from '@/feed/pager/ClipAwaitingCanvas'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { LearningShell, type LearningShellProps } from './LearningShell'

const nothing = () => {}
const shell = (props: Partial<LearningShellProps>) => (
  <View className="-mx-page h-[600px]">
    <LearningShell
      activeTab="home"
      onTabChange={nothing}
      focused={false}
      showNavigation
      navigationDisabled={false}
      learningContent={<ClipAwaitingCanvas />}
      otherContent={{ path: null, center: null, immersion: null, account: null }}
      {...props}
    />
  </View>
)

export const learningShellStates: ComponentStates = {
  name: 'LearningShell',
  states: {
    'on the home page': () => shell({}),
    'on another page, while switching is refused': () =>
      shell({ activeTab: 'account', navigationDisabled: true }),
    'without the bar': () => shell({ showNavigation: false }),
  },
}
