import { useMemo } from 'react'
import { useNavigationActions } from './LearningNavigation'

/** A clip's id or link, or a word, with one of its clips if it matters which. */
export type FeedReference = string | { identityId: string; clipId?: string }

export type LearningActions = {
  /** Resolves to whether the learner has got there. */
  openFeed: (reference: FeedReference, beforeLeaving?: () => void) => Promise<boolean>
}

/** Ways into the home page from anywhere. */
export function useLearningActions(): LearningActions {
  const { returnToShell, setActiveTab } = useNavigationActions()
  return useMemo(
    () => ({
      // The home page has no clips yet, so every reference leads to the page itself.
      async openFeed(_reference, beforeLeaving) {
        beforeLeaving?.()
        returnToShell()
        setActiveTab('home')
        return true
      },
    }),
    [returnToShell, setActiveTab],
  )
}
