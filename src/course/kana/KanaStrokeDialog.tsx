/*
 * Shows one kana in a panel over a dimmed backdrop, with its strokes above and its sound below.
 * The parent opens and closes it through `detail`; the backdrop and the close button merely call
 * onCloseDetail. When `detail` becomes null, useHeldDetail keeps the last subject so that the
 * panel still has content, while useDialogMotion fades and shrinks it. Once the hold ends, the
 * dialog renders nothing. Both take their time from the same constant, so they have to change
 * together.
 */
import { useEffect, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { KANA_CHART as CHART, kanaDialogPanelWidth } from './kanaChart'
import type { KanaChartProps, KanaStrokeDetail } from './KanaChartProps'
import { WordStroke } from './WordStroke'

type KanaStrokeDialogProps = Pick<
  KanaChartProps,
  'detail' | 'onCloseDetail' | 'onSwitchStroke' | 'onReplayStroke' | 'onReplayAudio'
> & {
  /**
   * The panel leaves 65 points above and 10 below, so a viewport 800 high allows it 725 before its
   * content scrolls.
   */
  viewportWidth: number
  viewportHeight: number
}

/**
 * Used for the animations and for the hold in useHeldDetail. A shorter hold would cut the fade
 * off, a longer one would keep an invisible dialog mounted.
 */
const { dialogMs: duration, dialogOpacity, motion } = CHART
const FADE = { duration, easing: Easing.linear }
const GROW = { duration, easing: Easing.bezier(...motion.dialogCurve) }
const SHRINK = { duration, easing: Easing.bezier(...motion.dialogReverseCurve) }

/** How one kana is written, and how it sounds. */
export function KanaStrokeDialog(props: KanaStrokeDialogProps) {
  // Taken from the prop and not from the held subject: while the dialog fades out, `held` is still
  // set but `open` is already false. The panel then lets touches through to the dismiss area, so
  // onCloseDetail can be called again when `detail` is already null.
  const open = props.detail !== null
  const held = useHeldDetail(props.detail)
  const { panel, dimming } = useDialogMotion(open)
  const backgroundColor = useThemeColor('overlay-backdrop')
  // Has to stay below the hooks, which React needs in the same order on each render.
  if (!held) return null
  // The key of WordStroke joins this text with the replay count. Going from `あ:0` to `あ:1` mounts
  // it afresh, and that is what restarts the drawing.
  const { hiragana } = held.cell
  return (
    <View
      testID="kana-stroke-dialog"
      role="dialog"
      aria-label={hiragana}
      className="absolute inset-0 items-center justify-center"
    >
      <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor }, dimming]} />
      <Pressable
        testID="kana-stroke-dismiss"
        role="button"
        aria-label={t('关闭笔画')}
        tabIndex={-1}
        onPress={props.onCloseDetail}
        className="absolute inset-0"
      />
      <Animated.View style={[styles.holder, { pointerEvents: open ? 'auto' : 'none' }, panel]}>
        <ScrollView
          testID="kana-stroke-panel"
          className="bg-canvas"
          style={{
            width: kanaDialogPanelWidth(props.viewportWidth),
            maxHeight: props.viewportHeight - CHART.dialogOuterTop - CHART.dialogOuterBottom,
            borderRadius: CHART.dialogRadius,
          }}
          contentContainerStyle={styles.content}
        >
          <WordStroke
            key={`${hiragana}:${held.replay}`}
            detail={held}
            onSwitch={props.onSwitchStroke}
            onReplay={props.onReplayStroke}
          />
          <View className="flex-row items-center" style={{ gap: CHART.audioGap }}>
            <Text testID="kana-stroke-character" language="ja" style={CHART.dialogGlyph}>
              {hiragana}
            </Text>
            <Text className="text-ink-secondary" style={CHART.romaji}>
              {held.cell.romaji}
            </Text>
            <Pressable
              testID="kana-audio-replay"
              role="button"
              aria-label={t('播放发音')}
              onPress={props.onReplayAudio}
              className="items-center justify-center rounded-full active:bg-fill"
              style={styles.speaker}
            >
              <BrandIcon
                name="media.speak"
                size={CHART.audioIcon}
                className="text-action"
                aria-hidden
              />
            </Pressable>
          </View>
        </ScrollView>
        <Pressable
          role="button"
          aria-label={t('关闭')}
          onPress={props.onCloseDetail}
          className="absolute top-0 right-0 items-center justify-center rounded-full active:bg-fill"
          style={styles.close}
        >
          <BrandIcon name="nav.close" size={20} className="text-ink-secondary" aria-hidden />
        </Pressable>
      </Animated.View>
    </View>
  )
}

/** The last subject, for as long as the dialog takes to fade out. */
function useHeldDetail(detail: KanaStrokeDetail | null): KanaStrokeDetail | null {
  const [held, setHeld] = useState(detail)
  // Set during render, so React renders again with the new subject before anything of the old one
  // is shown. The comparison with `held` ends the repetition.
  if (detail && detail !== held) setHeld(detail)
  useEffect(() => {
    // The timer starts when the subject goes away. If another comes 200 ms later, the cleanup
    // stops the timer, which would otherwise clear the new subject 100 ms after that.
    if (detail) return
    const timer = setTimeout(() => setHeld(null), duration)
    return () => clearTimeout(timer)
  }, [detail])
  return held
}

function useDialogMotion(open: boolean) {
  const reducedMotion = useReducedMotion({ assumed: false })
  const toOpacity = open ? CHART.dialogVisibleOpacity : CHART.dialogHiddenOpacity
  const toScale = open ? CHART.dialogEndScale : CHART.dialogStartScale
  // Starts at the target, so a dialog that mounts already open appears without growing. The
  // explicit `number` is needed because the constants have literal types, and the animation passes
  // through values between them.
  const opacity = useSharedValue<number>(toOpacity)
  const scale = useSharedValue<number>(toScale)
  useEffect(() => {
    // A timing starts from the current value, so closing halfway through the opening turns back
    // from there instead of jumping to full size first.
    opacity.set(reducedMotion ? toOpacity : withTiming(toOpacity, FADE))
    // The scale moves between 0.7 and 1 and has a curve of its own for each direction, whereas the
    // fade is linear both ways.
    scale.set(reducedMotion ? toScale : withTiming(toScale, open ? GROW : SHRINK))
  }, [open, toOpacity, toScale, reducedMotion, opacity, scale])
  // Panel and backdrop share one opacity and so stay in step. The backdrop takes 138/255 of it:
  // about 0.54 when open, 0.27 halfway.
  return {
    panel: useAnimatedStyle(() => ({
      opacity: opacity.get(),
      transform: [{ scale: scale.get() }],
    })),
    dimming: useAnimatedStyle(() => ({ opacity: opacity.get() * dialogOpacity })),
  }
}

const styles = StyleSheet.create({
  // Margins, so that a touch right beside the panel still closes it.
  holder: { marginTop: CHART.dialogOuterTop, marginBottom: CHART.dialogOuterBottom },
  content: {
    alignItems: 'center',
    paddingHorizontal: CHART.dialogContentSide,
    paddingTop: CHART.dialogFrameworkTop + CHART.dialogTop,
    paddingBottom: CHART.dialogBottom,
  },
  close: { width: CHART.audioTarget, height: CHART.audioTarget },
  speaker: { width: CHART.audioTarget, height: CHART.audioTarget, marginTop: CHART.audioTop },
})
