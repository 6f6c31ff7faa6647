import { useState } from 'react'
import { Animated, Easing } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'

export const EASE_OUT = Easing.out(Easing.cubic)

type Timing = { duration: number; delay?: number; easing?: (share: number) => number }
type Spring = { stiffness: number; damping: number; mass?: number; delay?: number }

/** Without a curve of its own it starts and ends gently. */
export const timeTo = (value: Animated.Value, toValue: number, timing: Timing) =>
  Animated.timing(value, {
    easing: Easing.inOut(Easing.quad),
    ...timing,
    toValue,
    useNativeDriver,
  })

export const springTo = (value: Animated.Value, toValue: number, spring: Spring) =>
  Animated.spring(value, { ...spring, toValue, useNativeDriver })

/** Starts them together, and returns their stop. */
export function play(...animations: Animated.CompositeAnimation[]): () => void {
  for (const animation of animations) animation.start()
  return () => {
    for (const animation of animations) animation.stop()
  }
}

export function useAnimatedNumber(initial: number): Animated.Value {
  return useState(() => new Animated.Value(initial))[0]
}

/** Runs from one value to another while the progress runs from 0 to 1. */
export const between = (progress: Animated.Value, from: number, to: number) =>
  progress.interpolate({ inputRange: [0, 1], outputRange: [from, to] })
