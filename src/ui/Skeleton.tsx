import { useEffect, useState } from 'react'
import { Animated, Easing, View } from 'react-native'
import type { StyleProp, ViewStyle } from 'react-native'
import { useNativeDriver } from '@/platform/animation-driver'
import { cn } from './classNames'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'
import { useReducedMotion } from './useReducedMotion'

const { breathMs, breathMinOpacity } = nativeVisualTokens.motion

export type SkeletonProps = {
  /** Never with reduced motion. */
  pulsing?: boolean
  /** Its size and its corners. */
  className?: string
  style?: StyleProp<ViewStyle>
}

/** A block that stands where something is still to come. */
export function Skeleton({ pulsing = true, className, style }: SkeletonProps) {
  const opacity = useBreath(pulsing)
  return (
    <View className={cn('overflow-hidden rounded-thumb', className)} style={style} aria-hidden>
      <Animated.View style={{ flex: 1, opacity }}>
        <View className="flex-1 bg-media-placeholder" />
      </Animated.View>
    </View>
  )
}

function useBreath(pulsing: boolean): Animated.Value {
  const isStill = useReducedMotion({ assumed: true }) || !pulsing
  const [opacity] = useState(() => new Animated.Value(1))
  useEffect(() => {
    opacity.setValue(1)
    if (isStill) return
    const breath = (toValue: number) =>
      Animated.timing(opacity, {
        toValue,
        duration: breathMs / 2,
        easing: Easing.inOut(Easing.sin),
        useNativeDriver,
        isInteraction: false,
      })
    const running = Animated.loop(Animated.sequence([breath(breathMinOpacity), breath(1)]))
    running.start()
    return () => running.stop()
  }, [isStill, opacity])
  return opacity
}
