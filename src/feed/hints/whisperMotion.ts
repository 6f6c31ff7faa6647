/*
 * Moves the hints through three hooks that return animated values for the caller's styles. The
 * values are kept in state, so they outlast renders, and an effect starts the animation and stops
 * it on cleanup. With reduced motion the fade jumps to its end, while the drift and the ring stay
 * at their initial values.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { playUnlessReduced } from './playUnlessReduced'

const hints = nativeVisualTokens.feedHints
const EASE_OUT = Easing.out(Easing.cubic)
/** The ring is at its brightest after this share of its time. */
const RING_PEAK_SHARE = 0.24

/**
 * An animation that counts as an interaction can hold back work that waits for interactions to
 * end, and a drift that loops would do so again and again.
 */
const move = (value: Animated.Value, to: Omit<Animated.TimingAnimationConfig, 'useNativeDriver'>) =>
  Animated.timing(value, { ...to, useNativeDriver, isInteraction: false })

export function useWhisperFadeIn(duration: number, delay = 0): Animated.Value {
  const [opacity] = useState(() => new Animated.Value(hints.whisperHiddenOpacity))
  useEffect(() => {
    const toValue = hints.whisperVisibleOpacity
    const fade = move(opacity, { toValue, duration, delay, easing: EASE_OUT })
    // Without the jump, a learner who wants less movement would be left with the hidden opacity.
    return playUnlessReduced(fade, () => opacity.setValue(toValue))
  }, [opacity, duration, delay])
  return opacity
}

/** Drifts to the offset and back, for ever. */
export function useWhisperDrift(offset: number): Animated.Value {
  const [drift] = useState(() => new Animated.Value(0))
  useEffect(() => {
    // Takes one way only, so a round lasts twice whisperLiftMs. It ends at 0, where the next one
    // begins, and so the loop doesn't jump.
    const half = (toValue: number) => move(drift, { toValue, duration: hints.whisperLiftMs })
    return playUnlessReduced(Animated.loop(Animated.sequence([half(offset), half(0)])))
  }, [drift, offset])
  return drift
}

/** Widens and fades, once. */
export function useRingPulse(): { scale: Animated.Value; opacity: Animated.Value } {
  // Both values share one object that stays the same, so the effect runs once for each mount.
  const [ring] = useState(() => ({
    scale: new Animated.Value(hints.aiRingInitialScale),
    opacity: new Animated.Value(0),
  }))
  useEffect(() => {
    const { aiRingMs, aiRingDelayMs: delay } = hints
    // The fall gets what the rounded rise leaves, so both add up to the full time: 1000 ms would
    // be split into 240 and 760. With the same delay, the widening and the fading end together.
    const riseMs = Math.round(aiRingMs * RING_PEAK_SHARE)
    const toValue = hints.aiRingEndScale
    return playUnlessReduced(
      Animated.parallel([
        move(ring.scale, { toValue, duration: aiRingMs, delay, easing: EASE_OUT }),
        Animated.sequence([
          move(ring.opacity, { toValue: hints.aiRingPeakOpacity, duration: riseMs, delay }),
          move(ring.opacity, { toValue: 0, duration: aiRingMs - riseMs }),
        ]),
      ]),
    )
  }, [ring])
  return ring
}
