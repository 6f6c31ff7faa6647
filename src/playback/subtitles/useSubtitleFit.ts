import { useEffectEvent, useLayoutEffect, useRef, useState, type ComponentRef } from 'react'
import type { View } from 'react-native'
import { whenLaidOut } from '@/platform/laid-out-view'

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
  const frameSize = useRef('')
  const largest = { contentKey, tier: 0, overflowed: false }
  const [fit, setFit] = useState(largest)
  if (fit.contentKey !== contentKey) setFit(largest)

  const measure = ({ afterStep }: { afterStep: boolean }) => {
    const [frame, content] = [frameRef.current, contentRef.current]
    if (!enabled || !frame?.offsetHeight || !content?.offsetHeight) return
    const size = `${Math.round(frame.offsetWidth)}:${Math.round(frame.offsetHeight)}`
    // Over a portrait clip the frame follows its content. Starting over for that would never end.
    const hasOtherRoom = size !== frameSize.current && !afterStep
    frameSize.current = size
    if (hasOtherRoom) return setFit({ ...largest })
    const needed = content.offsetHeight + 2 * paddingAt(fit.tier)
    if (fit.overflowed || needed <= frame.offsetHeight + TOLERANCE) return
    const step = fit.tier < tierCount - 1 ? { tier: fit.tier + 1 } : { overflowed: true }
    setFit((now) => (now === fit ? { ...fit, ...step } : now))
  }
  const measureStep = useEffectEvent(measure)
  useLayoutEffect(
    () => whenLaidOut(frameRef.current, () => measureStep({ afterStep: true })),
    [enabled, fit],
  )

  return {
    tier: enabled ? fit.tier : 0,
    overflowed: enabled && fit.overflowed,
    frameRef,
    contentRef,
    /** For the frame and for the content. */
    onLayout: () => measure({ afterStep: false }),
  }
}
