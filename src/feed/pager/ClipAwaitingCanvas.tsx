import { useEffect, useState } from 'react'
import { Animated, Easing, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { useNativeDriver } from '@/platform/animation-driver'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'

type ClipAwaitingCanvasProps = {
  /** What is being waited for, when there is more to say than that something is loading. */
  statusLabel?: string
  /** Pulses while the learner looks at it. */
  active?: boolean
}

const { breathMs, breathMinOpacity } = nativeVisualTokens.motion

/** The outline of a clip page: a word above, the video, subtitles below. */
export function ClipAwaitingCanvas({ statusLabel, active = true }: ClipAwaitingCanvasProps) {
  useTranslation()
  const opacity = useBreath(active)
  const block = 'rounded-thumb bg-media-placeholder'
  return (
    <View
      testID="clip-loading-skeleton"
      className="pointer-events-none flex-1 bg-canvas"
      role="progressbar"
      aria-busy
      aria-label={statusLabel ?? t('加载中…')}
    >
      <Animated.View style={{ flex: 2, justifyContent: 'center', opacity }} aria-hidden>
        <View className={`h-10 w-1/2 self-center ${block}`} />
      </Animated.View>
      <Animated.View style={{ flex: 5, opacity }} aria-hidden>
        <View className="flex-1 bg-media-placeholder" />
      </Animated.View>
      <View className="flex-[3] justify-center gap-3 px-5">
        {statusLabel === undefined ? (
          <Animated.View style={{ opacity }} aria-hidden>
            <View className={`h-7 w-3/4 ${block}`} />
          </Animated.View>
        ) : (
          <Text typography="body" aria-live="polite">
            {statusLabel}
          </Text>
        )}
        <Animated.View style={{ gap: 12, opacity }} aria-hidden>
          <View className={`h-5 w-full ${block}`} />
          <View className={`h-4 w-1/2 ${block}`} />
        </Animated.View>
      </View>
    </View>
  )
}

function useBreath(active: boolean): Animated.Value {
  const isStill = useReducedMotion({ assumed: true }) || !active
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
