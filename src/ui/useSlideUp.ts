/*
 * Moves an overlay by one shared value: 0 is a full window height below its place, 1 is in place.
 * A change of `open` starts the run in an effect, while the presence hook keeps the overlay
 * mounted until a timer reports the end.
 */
import { useEffect } from 'react'
import { useWindowDimensions } from 'react-native'
import {
  useAnimatedStyle,
  useSharedValue,
  withTiming,
  type EasingFunction,
} from 'react-native-reanimated'
import { useOverlayPresence } from './useOverlayPresence'
import { useReducedMotion } from './useReducedMotion'

/**
 * Pass the same object on every render: the effect depends on its identity, and a new one starts
 * the run and the timer again.
 */
type Slide = { duration: number; easing: EasingFunction }

/** Slides an overlay up from below the screen and back, and keeps it mounted until it has gone. */
export function useSlideUp(open: boolean, timing: Slide) {
  const { mounted, onClosed } = useOverlayPresence(open)
  const reducedMotion = useReducedMotion({ assumed: false })
  const { height } = useWindowDimensions()
  const transition = useSharedValue(0)
  useEffect(() => {
    const target = open ? 1 : 0
    transition.set(reducedMotion ? target : withTiming(target, timing))
    if (open) return
    // The timer lasts as long as the run. Opening again before it fires clears it, so a returning
    // overlay isn't reported as closed.
    const timer = setTimeout(onClosed, reducedMotion ? 0 : timing.duration)
    return () => clearTimeout(timer)
  }, [open, reducedMotion, transition, onClosed, timing])
  // With a height of 800, a value of 0.25 puts the overlay 600 points below its place.
  const slide = useAnimatedStyle(() => ({
    transform: [{ translateY: (1 - transition.get()) * height }],
  }))
  return { mounted, slide }
}
