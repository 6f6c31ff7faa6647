import { useEffect, useState } from 'react'
import { Animated, Easing, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { useNativeDriver } from '@/platform/animation-driver'
import { useReducedMotion } from '@/ui/useReducedMotion'

const CYCLE_MS = 1200
/** When in the cycle each dot is brightest. */
const PEAKS = [0.25, 0.45, 0.65]
const DIM = 0.3

/** Three dots that light up in turn while an answer is on its way. */
export function TypingIndicator() {
  useTranslation()
  const reduced = useReducedMotion({ assumed: true })
  const [cycle] = useState(() => new Animated.Value(0))
  useEffect(() => {
    if (reduced) return
    const timing = { toValue: 1, duration: CYCLE_MS, easing: Easing.linear }
    const loop = Animated.loop(
      Animated.timing(cycle, { ...timing, useNativeDriver, isInteraction: false }),
    )
    loop.start()
    return () => loop.stop()
  }, [cycle, reduced])

  return (
    <View role="progressbar" aria-label={t('加载中…')} accessible className="flex-row gap-1 py-1">
      {PEAKS.map((peak) => (
        <Animated.View
          key={peak}
          style={{
            opacity: cycle.interpolate({
              inputRange: [peak - 0.25, peak, peak + 0.25],
              outputRange: [DIM, 1, DIM],
              extrapolate: 'clamp',
            }),
          }}
        >
          <View className="size-1.5 rounded-full bg-ink-secondary" />
        </Animated.View>
      ))}
    </View>
  )
}
