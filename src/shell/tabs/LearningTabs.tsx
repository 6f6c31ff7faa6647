import type { ReactNode } from 'react'
import { View } from 'react-native'
import { SafeAreaProvider, useSafeAreaInsets } from 'react-native-safe-area-context'
import { t, useTranslation } from '@/i18n/translator'
import { TabHost } from '@/platform/tab-host'
import { useHapticScope } from '@/ui/haptics'
import { cn } from '@/ui/classNames'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { LEARNING_TABS, navigationHeight } from './learningTabs'
import type { LearningTab } from '@/learning/app/LearningNavigation'
import { TabBar } from './TabBar'
import { useTabSwitch } from './useTabSwitch'

export type LearningTabsProps = {
  activeTab: LearningTab
  showNavigation: boolean
  navigationVisible: boolean
  navigationDisabled: boolean
  onTabChange: (tab: LearningTab) => void
  learningContent: ReactNode
  /** A page that doesn't exist yet, or any more, is nothing. */
  renderOtherPage: (tab: LearningTab, bottomSpace: ReactNode) => ReactNode
}

/** A page's ground goes on under the bar. */
const groundOf = (tab: LearningTab) => (tab === 'home' ? 'bg-clip-sheet' : 'bg-sheet')

// One for all draws: pages that were given it are not drawn again.
const BOTTOM_INSET = <SafeAreaView edges={['bottom']} />

/** The five main pages in the platform's host, and our own bar over them. */
export function LearningTabs(props: LearningTabsProps) {
  useTranslation()
  const { activeTab, showNavigation, navigationVisible, navigationDisabled, onTabChange } = props
  const bottomInset = useSafeAreaInsets().bottom
  const haptics = useHapticScope(navigationVisible && !navigationDisabled)
  const { request, askFor, handleReport } = useTabSwitch({
    activeTab,
    disabled: navigationDisabled,
    onTabChange,
  })
  const bottomSpace = navigationVisible ? null : BOTTOM_INSET
  const pageOf = (tab: LearningTab) =>
    tab === 'home' ? (
      <>
        <View className="flex-1">{props.learningContent}</View>
        {bottomSpace}
      </>
    ) : (
      props.renderOtherPage(tab, bottomSpace)
    )

  return (
    <View className={cn('flex-1', groundOf(activeTab))}>
      <View
        className="flex-1"
        style={{
          marginBottom: showNavigation && navigationVisible ? navigationHeight(bottomInset) : 0,
        }}
      >
        <TabHost
          request={request}
          onReport={handleReport}
          screens={LEARNING_TABS.map(([tab, label]) => ({
            key: tab,
            title: t(label),
            preventSelection: navigationDisabled,
            content: (
              <SafeAreaProvider>
                <View className={cn('flex-1 bg-canvas', tab !== 'home' && 'under-tab-bar')}>
                  {pageOf(tab)}
                </View>
              </SafeAreaProvider>
            ),
          }))}
        />
      </View>
      {showNavigation && (
        <TabBar
          activeTab={activeTab}
          visible={navigationVisible}
          disabled={navigationDisabled}
          onPress={(tab) => {
            const emitter = haptics.capture()
            askFor(tab)
            emitter.emit('selection', 'main-tab')
          }}
        />
      )}
    </View>
  )
}
