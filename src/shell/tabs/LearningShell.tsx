import { useEffect, useState } from 'react'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { captureProduct } from '@/lib/reporting/productEvents'
import { AppStatusBar } from '@/ui/AppStatusBar'
import { StartupContent } from '@/ui/startup/StartupContent'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { LearningTab } from '@/learning/app/LearningNavigation'
import { LearningTabs } from './LearningTabs'
import { useTabPages } from './useTabPages'

export type TabPageSlots = {
  /** What the page puts at its own lower end. */
  bottomSpace: ReactNode
  /** Tells that something of the page covers the whole screen, so that the bar has to go. */
  onCoveredChange: (covered: boolean) => void
}
/** Finished content, or a page that places what surrounds it by itself. */
export type TabPage = ReactNode | ((slots: TabPageSlots) => ReactNode)

export type LearningShellProps = {
  activeTab: LearningTab
  /** Called once the page that the learner asked for is in view. */
  onTabChange: (tab: LearningTab) => void
  /** The learner sees the shell, and nothing over it. */
  focused: boolean
  /** The home page still waits for its first clip. */
  starting?: boolean
  preparePages?: boolean
  showNavigation: boolean
  navigationDisabled: boolean
  learningContent: ReactNode
  otherContent: Readonly<Record<Exclude<LearningTab, 'home'>, TabPage>>
}

/** The frame around the main pages, for guests and for those who are signed in. */
export function LearningShell(props: LearningShellProps) {
  const { activeTab, focused, starting = false, preparePages = false, showNavigation } = props
  const exists = useTabPages({ activeTab, prepare: preparePages && !starting })
  const { isCovered, reporters } = useCoveredPages()

  useEffect(() => {
    if (focused && !starting) captureProduct('tab_viewed', { tab: activeTab })
  }, [focused, starting, activeTab])

  const renderOtherPage = (tab: LearningTab, bottomSpace: ReactNode) => {
    if (tab === 'home' || !exists(tab)) return null
    const page = props.otherContent[tab]
    if (typeof page === 'function') {
      return page({ bottomSpace, onCoveredChange: reporters[coverableSide(tab)] })
    }
    return (
      <>
        <View className="flex-1">{page}</View>
        {bottomSpace}
      </>
    )
  }

  return (
    <StartupContent ready={!starting}>
      <View className="flex-1 bg-canvas">
        <AppStatusBar content={nativeVisualTokens.statusBar.canvas} />
        <LearningTabs
          activeTab={activeTab}
          showNavigation={showNavigation}
          navigationVisible={showNavigation && !isCovered(activeTab)}
          navigationDisabled={props.navigationDisabled}
          onTabChange={props.onTabChange}
          learningContent={props.learningContent}
          renderOtherPage={renderOtherPage}
        />
      </View>
    </StartupContent>
  )
}

type CoverablePage = 'center' | 'immersion'

const coverableSide = (tab: LearningTab): CoverablePage =>
  tab === 'immersion' ? 'immersion' : 'center'

function useCoveredPages() {
  const [covered, setCovered] = useState({ center: false, immersion: false })
  const [reporters] = useState(() => {
    const reporterOf = (page: CoverablePage) => (isNow: boolean) =>
      setCovered((before) => (before[page] === isNow ? before : { ...before, [page]: isNow }))
    return { center: reporterOf('center'), immersion: reporterOf('immersion') }
  })
  return {
    isCovered: (tab: LearningTab) => (tab === 'center' || tab === 'immersion') && covered[tab],
    reporters,
  }
}
