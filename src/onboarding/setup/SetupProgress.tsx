import { useEffect, useRef, useState } from 'react'
import { Animated, Easing, View } from 'react-native'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { setupVisuals } from './setupVisuals'

/** The fill of a progress bar, from 0 to 1. It belongs into a view of the style `progressTrack`. */
export function SetupProgress({ value }: { value: number }) {
  const reducedMotion = useReducedMotion({ assumed: false })
  const [filled] = useState(() => new Animated.Value(value))
  const target = useRef(value)

  useEffect(() => {
    const distance = Math.abs(target.current - value)
    target.current = value
    const slide = Animated.timing(filled, {
      toValue: value,
      duration: reducedMotion ? setupVisuals.reducedMs : progressDurationMs(distance),
      easing: Easing.out(Easing.cubic),
      useNativeDriver: false, // it drives a width
    })
    slide.start()
    return () => slide.stop()
  }, [filled, value, reducedMotion])

  const width = filled.interpolate({ inputRange: [0, 1], outputRange: ['0%', '100%'] })
  return (
    <Animated.View style={{ width, height: '100%' }}>
      <View className="flex-1 rounded-full bg-action" />
    </Animated.View>
  )
}

function progressDurationMs(distance: number): number {
  const { progressDistanceMs, progressMinMs, progressMaxMs } = setupVisuals
  return Math.min(Math.max(distance * progressDistanceMs, progressMinMs), progressMaxMs)
}
