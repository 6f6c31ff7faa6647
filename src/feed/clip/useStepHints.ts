import { useState } from 'react'
import { useActiveFeedHint } from '@/feed/hints/useActiveFeedHint'

/** The step's hint, and the nonces of the two movements that go with a hint's first appearance. */
export function useStepHints(step: Parameters<typeof useActiveFeedHint>[0]) {
  const { activeHint, dismissHint } = useActiveFeedHint(step)
  const [shown, setShown] = useState({ key: '', peekNonce: 0, perkNonce: 0 })
  const key = `${step.scopeKey}:${activeHint}`
  if (activeHint && key !== shown.key) {
    setShown({
      key,
      peekNonce: shown.peekNonce + (activeHint === 'horizontal-swipe' ? 1 : 0),
      perkNonce: shown.perkNonce + (activeHint === 'ai-explain' ? 1 : 0),
    })
  }
  return { activeHint, dismissHint, peekNonce: shown.peekNonce, perkNonce: shown.perkNonce }
}
