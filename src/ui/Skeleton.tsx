import { useSyncExternalStore } from 'react'
import { View } from 'react-native'
import type { StyleProp, ViewStyle } from 'react-native'
import { Breathing } from '@/platform/breathing'
import { cn } from './classNames'
import { isStartupReleased, subscribeStartup } from './startup/startup'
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

const BLOCK = <View className="flex-1 bg-media-placeholder" />

/** A block that stands where something is still to come. */
export function Skeleton({ pulsing = true, className, style }: SkeletonProps) {
  // Under the start-up picture nobody sees it, and every frame would be drawn for nothing.
  const isUncovered = useSyncExternalStore(subscribeStartup, isStartupReleased, isStartupReleased)
  return (
    <View className={cn('overflow-hidden rounded-thumb', className)} style={style} aria-hidden>
      {pulsing && isUncovered ? <PulsingBlock /> : BLOCK}
    </View>
  )
}

function PulsingBlock() {
  if (useReducedMotion({ assumed: true })) return BLOCK
  return (
    <Breathing periodMs={breathMs} minOpacity={breathMinOpacity}>
      {BLOCK}
    </Breathing>
  )
}
