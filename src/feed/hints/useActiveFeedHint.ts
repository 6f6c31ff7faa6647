/*
 * Picks the hint that is due on a step and shows it after its delay. The timer stores the scope
 * together with the hint, and the hint is shown while that stored pair matches what is due now.
 */
import { useEffect, useState } from 'react'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { markFeedHintLearned, nextPendingFeedHint, useFeedHintJourney } from './feedHintJourney'
import type { FeedHint, HintConditions } from './feedHintJourney'

type HintedStep = HintConditions & { active: boolean; blocked: boolean; scopeKey: string }

const { feedHints } = nativeVisualTokens
const DELAYS_MS: Record<FeedHint, number> = {
  'vertical-swipe': feedHints.verticalDelayMs,
  'horizontal-swipe': feedHints.horizontalDelayMs,
  'subtitle-tap': feedHints.subtitleTapDelayMs,
  'ai-explain': feedHints.aiExplainDelayMs,
}

/** The hint to show on a step now. It waits out its delay once; after a dismissal the step has no more. */
export function useActiveFeedHint({ active, blocked, scopeKey, ...conditions }: HintedStep) {
  const { loaded, learned } = useFeedHintJourney()
  const [dismissedScope, setDismissedScope] = useState<string>()
  const [shown, setShown] = useState<{ scopeKey: string; hint: FeedHint }>()
  const isEligible = loaded && active && !blocked && scopeKey !== dismissedScope
  const due = isEligible ? nextPendingFeedHint(learned, conditions) : null
  // Compared on each render and never cleared: when the scope or the due hint changes, the old
  // pair stops matching and its hint is gone in that same render.
  const hasWaited = shown?.scopeKey === scopeKey && shown.hint === due

  // The due hint is a plain string, so new condition objects don't restart the timer. A real
  // change clears it, and the time counts from zero.
  useEffect(() => {
    if (!due || hasWaited) return
    const timer = setTimeout(() => setShown({ scopeKey, hint: due }), DELAYS_MS[due])
    return () => clearTimeout(timer)
  }, [due, hasWaited, scopeKey])

  return {
    activeHint: hasWaited ? due : null,
    dismissHint(hint: FeedHint): void {
      // Hides the hint at once, without waiting for the save, and holds even if the save fails.
      setDismissedScope(scopeKey)
      void markFeedHintLearned(hint)
    },
  }
}
