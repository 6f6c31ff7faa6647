import { useEffectEvent, useLayoutEffect, useRef, useState, type ComponentRef } from 'react'
import type { View } from 'react-native'

type SubtitleFitInputs = {
  enabled: boolean
  /** Names all that the size of the content depends on. */
  contentKey: string
  tierCount: number
  paddingAt: (tier: number) => number
}

/** Keeps rounding from costing a tier. */
const TOLERANCE = 1

/**
 * Steps down through the size tiers until the content fits its frame, and never up again. Both are
 * measured when a step has been laid out, so the learner sees none but the last, and no step is
 * judged by the height of the one before.
 */
export function useSubtitleFit({ enabled, contentKey, tierCount, paddingAt }: SubtitleFitInputs) {
  const frameRef = useRef<ComponentRef<typeof View>>(null)
  const contentRef = useRef<ComponentRef<typeof View>>(null)
  const [frameSize, setFrameSize] = useState('')
  const scope = `${contentKey}:${frameSize}`
  const [fit, setFit] = useState({ scope, tier: 0, overflowed: false })
  if (fit.scope !== scope) setFit({ scope, tier: 0, overflowed: false })

  const measure = () => {
    const [frame, content] = [frameRef.current, contentRef.current]
    if (!enabled || !frame?.offsetHeight || !content?.offsetHeight) return
    const size = `${Math.round(frame.offsetWidth)}:${Math.round(frame.offsetHeight)}`
    if (size !== frameSize) return setFrameSize(size)
    const needed = content.offsetHeight + 2 * paddingAt(fit.tier)
    if (fit.overflowed || needed <= frame.offsetHeight + TOLERANCE) return
    const step = fit.tier < tierCount - 1 ? { tier: fit.tier + 1 } : { overflowed: true }
    setFit((now) => (now === fit ? { ...fit, ...step } : now))
  }
  const measureStep = useEffectEvent(measure)
  useLayoutEffect(() => measureStep(), [enabled, fit])

  return {
    tier: enabled ? fit.tier : 0,
    overflowed: enabled && fit.overflowed,
    frameRef,
    contentRef,
    /** For the frame and for the content. */
    onLayout: measure,
  }
}
