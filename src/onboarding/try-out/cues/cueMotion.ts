import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { lerp } from '@/lib/interpolation'
import { useNativeDriver } from '@/platform/animation-driver'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { LIVE_TRIAL_LAYOUT as LAYOUT } from '../liveTrialLayout'

/** Runs from 0 to 1, again and again. Null for a cue that holds still. */
export type CuePhase = Animated.Value | null

const STILL_BREATH = 0.65
const SAMPLES = Array.from({ length: 33 }, (_, index) => index / 32)

/** Begins when the cue is mounted. It drives animated values only, so a frame renders nothing. */
export function useCuePhase(periodMs: number): CuePhase {
  const reduced = useReducedMotion({ assumed: true })
  const [phase] = useState(() => new Animated.Value(0))
  useEffect(() => {
    if (reduced) return
    const period = { toValue: 1, duration: periodMs, easing: Easing.linear, useNativeDriver }
    const loop = Animated.loop(Animated.timing(phase, period))
    loop.start()
    return () => loop.stop()
  }, [phase, periodMs, reduced])
  return reduced ? null : phase
}

/** A halo that grows by `growth` and brightens with each breath. */
export const haloStyle = (phase: CuePhase, growth: number) => ({
  opacity: breathing(phase, LAYOUT.haloMinOpacity, LAYOUT.haloMaxOpacity),
  transform: [{ scale: breathing(phase, LAYOUT.minScale, LAYOUT.minScale + growth) }],
})

/** The offset of an arrow that nudges upwards or to the left. */
export const glide = (phase: CuePhase) =>
  breathing(phase, 0.3 * LAYOUT.glidePx, -0.7 * LAYOUT.glidePx)

/** The opacity of a chevron that lights up `lag` of a period after the first. */
export const ripple = (phase: Animated.Value, lag: number) =>
  sampled(phase, (at) => lerp(0.34, 1, Math.sin(Math.PI * (at - lag)) ** 2))

function breathing(phase: CuePhase, out: number, full: number) {
  if (!phase) return lerp(out, full, STILL_BREATH)
  return sampled(phase, (at) => lerp(out, full, (1 - Math.cos(2 * Math.PI * at)) / 2))
}

/** A phone's animation driver runs no function of ours, but it follows a table. */
const sampled = (phase: Animated.Value, curve: (at: number) => number) =>
  phase.interpolate({ inputRange: SAMPLES, outputRange: SAMPLES.map(curve) })
