import { useState } from 'react'
import type { TabHostState } from '@/platform/tab-host/contract'
import type { LearningTab } from '@/learning/app/LearningNavigation'

type TabSwitchOptions = {
  activeTab: LearningTab
  disabled: boolean
  onTabChange: (tab: LearningTab) => void
}

/**
 * Switching has two sides: the learner asks, and the host answers once the page stands there. Only
 * then the owner of the tabs hears of it, so that the bar never shows a page that isn't in view.
 */
export function useTabSwitch({ activeTab, disabled, onTabChange }: TabSwitchOptions) {
  const [asked, setAsked] = useState<{ from: LearningTab; to: LearningTab } | null>(null)
  const [baseProvenance, setBaseProvenance] = useState(0)

  const pending = asked?.from === activeTab && !disabled ? asked : null
  if (asked && !pending) setAsked(null) // the tab changed by other means, or may no longer change

  return {
    request: { selectedScreenKey: pending?.to ?? activeTab, baseProvenance },
    askFor: (tab: LearningTab) => setAsked({ from: activeTab, to: tab }),
    handleReport({ selectedScreenKey, provenance }: TabHostState) {
      setBaseProvenance((highest) => Math.max(highest, provenance))
      if (pending?.to !== selectedScreenKey) return
      setAsked(null)
      onTabChange(pending.to)
    },
  }
}
