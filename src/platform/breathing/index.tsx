import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import type { Breathing as PlatformBreathing } from './contract'

export const Breathing: PlatformBreathing = ({ periodMs, minOpacity, children }) => {
  const [opacity] = useState(() => new Animated.Value(1))
  useEffect(() => {
    const half = (toValue: number) =>
      Animated.timing(opacity, {
        toValue,
        duration: periodMs / 2,
        easing: Easing.inOut(Easing.sin),
        useNativeDriver: true,
        isInteraction: false,
      })
    const running = Animated.loop(Animated.sequence([half(minOpacity), half(1)]))
    running.start()
    return () => running.stop()
  }, [opacity, periodMs, minOpacity])
  return <Animated.View style={{ flex: 1, opacity }}>{children}</Animated.View>
}
