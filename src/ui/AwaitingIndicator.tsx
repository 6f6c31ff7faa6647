import { useEffect, useState } from 'react'
import { Animated, Easing, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { useNativeDriver } from '@/platform/animation-driver'
import { cn } from './classNames'
import { nativeVisualTokens } from './tokens/nativeVisualTokens'
import { useReducedMotion } from './useReducedMotion'

const {
  awaitingIndicatorDelayMs,
  loadingLineHeight,
  loadingLineCycleMs,
  loadingLineFadeMs,
  loadingLineTrackOpacity,
  loadingLineOpacity,
  loadingLinePeakScale,
} = nativeVisualTokens.awaiting

export type AwaitingIndicatorProps = {
  active?: boolean
  /** Over a picture or another dark surface. */
  media?: boolean
}

/** A line along the bottom edge of what waits. Short waits never show it. */
export function AwaitingIndicator({ active = true, media = false }: AwaitingIndicatorProps) {
  return active ? <DelayedLine media={media} /> : null
}

function DelayedLine({ media }: { media: boolean }) {
  const [noticed, setNoticed] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setNoticed(true), awaitingIndicatorDelayMs)
    return () => clearTimeout(timer)
  }, [])
  return noticed ? <LoadingLine media={media} /> : null
}

function LoadingLine({ media }: { media: boolean }) {
  useTranslation()
  const reduced = useReducedMotion({ assumed: true })
  const [{ pulse, visibility }] = useState(() => ({
    pulse: new Animated.Value(0),
    visibility: new Animated.Value(1),
  }))
  useEffect(() => {
    pulse.setValue(0)
    visibility.setValue(reduced ? 1 : 0)
    if (reduced) return
    const running = Animated.sequence([
      Animated.timing(visibility, {
        toValue: 1,
        duration: loadingLineFadeMs,
        useNativeDriver,
        isInteraction: false,
      }),
      Animated.loop(
        Animated.timing(pulse, {
          toValue: 1,
          duration: loadingLineCycleMs,
          easing: Easing.inOut(Easing.sin),
          useNativeDriver,
          isInteraction: false,
        }),
      ),
    ])
    running.start()
    return () => running.stop()
  }, [reduced, pulse, visibility])

  const color = media ? 'bg-media-foreground' : 'bg-ink'
  const inputRange = [0, 0.5, 1]
  return (
    <Animated.View
      role="progressbar"
      aria-label={t('加载中…')}
      accessible
      style={{
        position: 'absolute',
        right: 0,
        bottom: 0,
        left: 0,
        opacity: visibility,
        pointerEvents: 'none',
      }}
    >
      <View
        className={color}
        style={{ height: loadingLineHeight, opacity: loadingLineTrackOpacity }}
      />
      <Animated.View
        style={[
          { position: 'absolute', right: 0, bottom: 0, left: 0 },
          reduced
            ? { opacity: loadingLineOpacity }
            : {
                opacity: pulse.interpolate({ inputRange, outputRange: [0, loadingLineOpacity, 0] }),
                transform: [
                  {
                    scaleX: pulse.interpolate({
                      inputRange,
                      outputRange: [0, loadingLinePeakScale, 1],
                    }),
                  },
                ],
              },
        ]}
      >
        <View className={cn('w-full', color)} style={{ height: loadingLineHeight }} />
      </Animated.View>
    </Animated.View>
  )
}
