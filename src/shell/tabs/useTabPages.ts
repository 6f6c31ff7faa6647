import { startTransition, useEffect, useState } from 'react'
import { useMemoryPressure } from '@/lib/device/memoryPressure'
import { WorkOwner } from '@/lib/work/workScheduler'
import type { LearningTab } from '@/learning/app/LearningNavigation'

const PREPARED_IN_ORDER: readonly LearningTab[] = ['path', 'center', 'immersion', 'account']

type TabPagesOptions = {
  activeTab: LearningTab
  /** Whether pages may be built before the learner opens them. */
  prepare: boolean
}

/**
 * Which pages exist, beside the home page that always does: those that were opened or prepared. Once
 * the device has run short of memory, only the one in view.
 */
export function useTabPages({
  activeTab,
  prepare,
}: TabPagesOptions): (tab: LearningTab) => boolean {
  const [visited, setVisited] = useState<readonly LearningTab[]>([activeTab])
  const memoryWarnings = useMemoryPressure()
  if (!visited.includes(activeTab)) setVisited([...visited, activeTab])

  useEffect(() => {
    const next = PREPARED_IN_ORDER.find((tab) => !visited.includes(tab))
    if (!prepare || memoryWarnings > 0 || !next) return
    const owner = new WorkOwner()
    // One page for each slot of the scheduler, and without holding up what the learner does.
    owner.defer('prepare-page', () =>
      startTransition(() =>
        setVisited((pages) => (pages.includes(next) ? pages : [...pages, next])),
      ),
    )
    return () => owner.dispose()
  }, [prepare, visited, memoryWarnings])

  return (tab) => tab === activeTab || (memoryWarnings === 0 && visited.includes(tab))
}
