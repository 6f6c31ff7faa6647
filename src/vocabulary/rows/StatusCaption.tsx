import { useEffect, useState } from 'react'
import { StyleSheet, View, type LayoutRectangle } from 'react-native'
import Animated, {
  Easing,
  ReduceMotion,
  cancelAnimation,
  interpolate,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useStableActions } from '@/ui/useStableActions'

type StatusCaptionProps = {
  label: string
  /** The class of its fill. */
  color: string
  reduced: boolean
  onDone: () => void
}

const SWIPE = nativeVisualTokens.wordSwipe
const { dotSize, resultLabelRadiusRatio, resultLabelFadeStart } = SWIPE
const EXPAND = Easing.out(Easing.back(SWIPE.resultExpandOvershoot))
const COLLAPSE = Easing.inOut(Easing.cubic)

/** Grows out of the status dot, names the new status, and shrinks back. */
export function StatusCaption({ label, color, reduced, onDone }: StatusCaptionProps) {
  const [size, setSize] = useState<{ width: number; height: number }>()
  const { width = dotSize, height = dotSize } = size ?? {}
  const progress = useSharedValue(0)
  const { finish } = useStableActions({ finish: onDone })

  useEffect(() => {
    if (!size) return
    progress.set(showAndHide(reduced, finish))
    return () => cancelAnimation(progress)
  }, [size, reduced, progress, finish])

  const pill = useAnimatedStyle(() => {
    const heightNow = interpolate(progress.get(), [0, 1], [dotSize, height])
    return {
      width: interpolate(progress.get(), [0, 1], [dotSize, width]),
      height: heightNow,
      borderRadius: heightNow * resultLabelRadiusRatio,
      // Its right cap stays centred on the dot.
      transform: [{ translateX: (heightNow - dotSize) / 2 }],
    }
  })
  const fade = useAnimatedStyle(() => ({
    opacity: interpolate(progress.get(), [resultLabelFadeStart, 1], [0, 1], 'clamp'),
  }))
  const text = (
    <Text typography="micro" weight="semibold" numberOfLines={1} className="text-canvas">
      {label}
    </Text>
  )
  return (
    <>
      <View aria-hidden style={[styles.label, styles.measuring]}>
        <View
          onLayout={({ nativeEvent: { layout } }) =>
            layout.width > 0 && setSize((known) => known ?? pillSize(layout))
          }
        >
          {text}
        </View>
      </View>
      <Animated.View testID="status-caption" aria-live="polite" style={[styles.pill, pill]}>
        <View className={cn('absolute inset-0', color)} />
        <Animated.View style={[styles.label, fade]}>{size && text}</Animated.View>
      </Animated.View>
    </>
  )
}

const pillSize = ({ width, height }: LayoutRectangle) => ({
  width: width + 2 * SWIPE.resultLabelPadding,
  height: Math.max(SWIPE.resultLabelHeight, height + 2 * SWIPE.resultLabelVerticalPadding),
})

/** Reduced motion is in the durations. Left to the library, it would skip the time to read too. */
function showAndHide(reduced: boolean, onEnd: () => void) {
  const reduceMotion = ReduceMotion.Never
  const timing = (ms: number) => ({
    duration: reduced ? SWIPE.reducedDurationMs : ms,
    reduceMotion,
  })
  const collapse = withTiming(
    0,
    { ...timing(SWIPE.resultCollapseMs), easing: COLLAPSE },
    (finished) => {
      if (finished) scheduleOnRN(onEnd)
    },
  )
  return withSequence(
    reduceMotion,
    withTiming(1, { ...timing(SWIPE.resultExpandMs), easing: EXPAND }),
    withDelay(SWIPE.resultHoldMs, collapse, reduceMotion),
  )
}

const styles = StyleSheet.create({
  pill: {
    marginRight: SWIPE.dotInset,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
  },
  label: { width: SWIPE.resultLabelMaxWidth, alignItems: 'center' },
  measuring: { position: 'absolute', opacity: SWIPE.resultLabelMeasureOpacity },
})
