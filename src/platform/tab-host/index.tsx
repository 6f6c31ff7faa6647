import type { NativeSyntheticEvent } from 'react-native'
import { Tabs } from 'react-native-screens'
import type { TabHost as PlatformTabHost, TabHostState } from './contract'

const STAY_AS_YOU_ARE = { repeatedTabSelection: { popToRoot: false, scrollToTop: false } }

export const TabHost: PlatformTabHost = ({ screens, request, onReport }) => {
  const report = ({ nativeEvent }: NativeSyntheticEvent<TabHostState>) => onReport(nativeEvent)
  return (
    <Tabs.Host
      tabBarHidden
      navStateRequest={request}
      onTabSelected={report}
      onTabSelectionRejected={report}
    >
      {screens.map(({ key, title, preventSelection, content }) => (
        <Tabs.Screen
          key={key}
          screenKey={key}
          title={title}
          preventNativeSelection={preventSelection}
          specialEffects={STAY_AS_YOU_ARE}
        >
          {content}
        </Tabs.Screen>
      ))}
    </Tabs.Host>
  )
}
