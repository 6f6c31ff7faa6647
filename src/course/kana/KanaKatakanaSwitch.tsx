/*
 * Draws a two-way switch between hiragana alone and hiragana with katakana, whose value belongs to
 * the caller. Touches go through a gesture detector, keyboard and screen reader through a
 * Pressable, and both end in the same toggle. Once the caller passes the new value back, one
 * shared number runs between 0 and 1, and the track's tint, both labels and the thumb are all
 * derived from it, so they can't drift apart.
 */
import { useEffect } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import {
  GestureDetector,
  useCompetingGestures,
  useExclusiveGestures,
  usePanGesture,
  useTapGesture,
} from 'react-native-gesture-handler'
import Animated, {
  Easing,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
  withTiming,
  type SharedValue,
} from 'react-native-reanimated'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { KANA_CHART } from './kanaChart'

type KanaKatakanaSwitchProps = { selected: boolean; onChange: (selected: boolean) => void }

const layout = KANA_CHART.switch
const { labelTravel, travel } = layout
const RUN = {
  duration: KANA_CHART.switchMs,
  easing: Easing.bezier(...KANA_CHART.motion.strokeCurve),
}

/** Every gesture asks for the opposite. It moves only when the new value has come back. */
export function KanaKatakanaSwitch({ selected, onChange }: KanaKatakanaSwitchProps) {
  const reducedMotion = useReducedMotion({ assumed: false })
  // 0 stands for hiragana alone, 1 for katakana shown. It starts at the current value, so the
  // switch doesn't move when it first appears.
  const on = useSharedValue(Number(selected))
  useEffect(() => {
    // With reduced motion the value jumps to its end. Otherwise a change during a run starts from
    // where the thumb is now, not from the other end.
    on.set(reducedMotion ? Number(selected) : withTiming(Number(selected), RUN))
  }, [on, selected, reducedMotion])
  // Reads selected from this render, so asking twice before the new value arrives asks for the
  // same value and doesn't flip back.
  const toggle = () => onChange(!selected)
  const gesture = useToggleGestures(toggle)
  const backgroundColor = useThemeColor('action')
  const tint = useAnimatedStyle(() => ({ opacity: on.get() }))

  // The detector needs a native view to attach to, and collapsable={false} keeps Android from
  // flattening this one away.
  return (
    <GestureDetector gesture={gesture}>
      <View testID="kana-katakana-switch" collapsable={false}>
        {/* Only keyboard and screen reader reach it: a finger's taps are counted by the gestures. */}
        <Pressable
          role="switch"
          aria-label={t('显示片假名')}
          aria-checked={selected}
          accessibilityActions={[{ name: 'activate' }]}
          onAccessibilityAction={toggle}
          onPress={toggle}
          className="overflow-hidden border-[0.5px] border-card-rim bg-fill"
          style={styles.track}
        >
          <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor }, tint]} />
          <LabelsAndThumb on={on} />
        </Pressable>
      </View>
    </GestureDetector>
  )
}

/** A single tap waits until it is no double tap, so that two quick taps toggle once. */
function useToggleGestures(toggle: () => void) {
  // A touch that the system or another gesture takes over is reported as cancelled and must not
  // toggle.
  const onDeactivate = ({ canceled }: { canceled: boolean }) => {
    if (!canceled) toggle()
  }
  // The finger has to travel the slop distance first; below it, the touch is left to the taps.
  const drag = usePanGesture({ runOnJS: true, minDistance: layout.dragSlop, onDeactivate: toggle })
  const doubleTap = useTapGesture({ runOnJS: true, numberOfTaps: 2, onDeactivate })
  const singleTap = useTapGesture({ runOnJS: true, onDeactivate })
  // Drag and taps race, and the first to become active cancels the others. Within the taps the
  // order matters: the double tap comes first, and the single tap gets its turn only after that
  // one has failed.
  return useCompetingGestures(drag, useExclusiveGestures(doubleTap, singleTap))
}

/**
 * At on = 0.25 the hiragana label has opacity 0.75 and has moved a quarter of labelTravel to the
 * right, the katakana label has opacity 0.25 and is still three quarters of it left of its place,
 * and the thumb has gone a quarter of travel. Everything here is hidden from screen readers,
 * because the Pressable carries the label and the state.
 */
function LabelsAndThumb({ on }: { on: SharedValue<number> }) {
  const off = useDerivedValue(() => 1 - on.get())
  const offLabel = useAnimatedStyle(() => ({
    opacity: off.get(),
    transform: [{ translateX: on.get() * labelTravel }],
  }))
  const onLabel = useAnimatedStyle(() => ({
    opacity: on.get(),
    transform: [{ translateX: -off.get() * labelTravel }],
  }))
  const thumb = useAnimatedStyle(() => ({ transform: [{ translateX: on.get() * travel }] }))
  return (
    <View aria-hidden className="flex-1 justify-center overflow-hidden">
      <Animated.View style={[styles.offLabel, offLabel]}>
        <Text weight="bold" selectable={false} className="text-ink-secondary" style={layout.label}>
          {t('平假名')}
        </Text>
      </Animated.View>
      <Animated.View style={[styles.onLabel, onLabel]}>
        <Text
          weight="bold"
          selectable={false}
          className="text-action-foreground"
          style={layout.label}
        >
          {t('片假名')}
        </Text>
      </Animated.View>
      <Animated.View style={[styles.thumbBox, thumb]}>
        <View className="items-center justify-center rounded-full bg-canvas" style={styles.thumb}>
          <Glyph kana="あ" opacity={off} className="text-ink-secondary" />
          <Glyph kana="ア" opacity={on} className="text-action" />
        </View>
      </Animated.View>
    </View>
  )
}

/**
 * Both glyphs lie on top of each other in the thumb and have opposite opacities, so one fades into
 * the other. Absolute placement keeps them from sitting side by side.
 */
function Glyph({
  kana,
  opacity,
  className,
}: {
  kana: string
  opacity: Readonly<SharedValue<number>>
  className: string
}) {
  const fading = useAnimatedStyle(() => ({ opacity: opacity.get() }))
  return (
    <Animated.View style={[{ position: 'absolute' }, fading]}>
      <Text
        language="ja"
        weight="bold"
        selectable={false}
        className={className}
        style={KANA_CHART.glyph}
      >
        {kana}
      </Text>
    </Animated.View>
  )
}

/**
 * The track takes no pointer events, so a touch lands on the view around it and is seen by the
 * gestures alone. Without that, the Pressable's onPress would ask for a toggle as well.
 */
const styles = StyleSheet.create({
  track: {
    width: layout.width,
    height: layout.height,
    padding: layout.padding,
    borderRadius: layout.radius,
    pointerEvents: 'none',
  },
  offLabel: { position: 'absolute', right: layout.labelOffInset },
  onLabel: { position: 'absolute', left: layout.labelOnInset },
  thumbBox: { position: 'absolute', left: 0, width: layout.thumbBox, alignItems: 'center' },
  thumb: { width: layout.thumb, height: layout.thumb },
})
