/*
 * Writes a kana as an animated run of strokes over a still grid. One shared progress value goes
 * from 0 to 1, and KanaStroke hands it to a DrawingPath for each path, together with the length of
 * the strokes before that path. Each DrawingPath turns it into its own travelled distance, and
 * from that into a dash offset and a pen position, so the strokes follow one another without
 * timers between them. The paths and metrics of an image are matched by index and have to run in
 * parallel.
 */
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedProps,
  useDerivedValue,
  useSharedValue,
  withTiming,
  type SharedValue,
} from 'react-native-reanimated'
import Svg, { Circle, Path } from 'react-native-svg'
import type { KanaStrokeDrawing, KanaStrokeMetric } from '@/course/syllabary/kanaStrokeImage'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { KANA_CHART } from './kanaChart'
import { strokeFrame } from './strokeFrame'

const { strokeSide: side, visibleOpacity, hiddenOpacity, penOpacity } = KANA_CHART
const WRITING = {
  duration: KANA_CHART.strokeMs,
  easing: Easing.bezier(...KANA_CHART.motion.strokeCurve),
}
/**
 * One path holds the frame, the cross and both diagonals. With a side of 120 the cross is `M0 60
 * H120 M60 0 V120`.
 */
const GRID = [
  `M0 0 H${side} V${side} H0 Z`,
  `M0 ${side / 2} H${side} M${side / 2} 0 V${side}`,
  `M0 0 L${side} ${side} M${side} 0 L0 ${side}`,
].join(' ')

const AnimatedPath = Animated.createAnimatedComponent(Path)
const AnimatedCircle = Animated.createAnimatedComponent(Circle)

const lengthOf = (strokes: readonly KanaStrokeMetric[]) =>
  strokes.reduce((sum, { length }) => sum + length, 0)

/** Writes a kana once, stroke by stroke. A long stroke takes more of the time than a short one. */
export function KanaStroke({ image, label }: { image: KanaStrokeDrawing; label: string }) {
  const total = lengthOf(image.metrics)
  const reducedMotion = useReducedMotion({ assumed: false })
  const progress = useSharedValue(0)
  // Starts over when the total length or the motion setting changes. Another image of equal total
  // would not restart it, which is why WordStroke mounts a new KanaStroke for each character
  // through its key.
  useEffect(() => {
    progress.set(0)
    // With reduced motion the value jumps to 1, so the strokes stand complete at once and no pen
    // is seen.
    progress.set(reducedMotion ? 1 : withTiming(1, WRITING))
    return () => cancelAnimation(progress)
  }, [progress, total, reducedMotion])

  const guide = useThemeColor('writing-guide')
  return (
    <View
      testID="kana-stroke-canvas"
      accessible
      role="img"
      aria-label={label}
      className="border-writing-guide bg-writing-paper"
      style={{ width: side, height: side, borderWidth: KANA_CHART.borderWidth }}
    >
      <Svg
        width="100%"
        height="100%"
        viewBox={`0 0 ${side} ${side}`}
        style={[StyleSheet.absoluteFill]}
      >
        <Path
          d={GRID}
          fill="none"
          stroke={guide}
          strokeWidth={KANA_CHART.gridWidth}
          opacity={KANA_CHART.gridAlpha}
        />
      </Svg>
      <Svg width="100%" height="100%" viewBox={image.viewBox} style={[StyleSheet.absoluteFill]}>
        {image.paths.map((path, index) => (
          <DrawingPath
            key={index}
            path={path}
            metric={image.metrics[index]!}
            start={lengthOf(image.metrics.slice(0, index))}
            total={total}
            progress={progress}
          />
        ))}
      </Svg>
    </View>
  )
}

type DrawingPathProps = {
  path: string
  metric: KanaStrokeMetric
  /** The length of the strokes before it, and of all. */
  start: number
  total: number
  progress: SharedValue<number>
}

function DrawingPath({ path, metric, start, total, progress }: DrawingPathProps) {
  const { length } = metric
  // With strokes of 30 and 10 units the total is 40. At progress 0.5 the first has travelled 20
  // and the second -10, which strokeFrame clamps to nothing drawn; at 0.9 the first is full and
  // the second has travelled 6.
  const frame = useDerivedValue(() => strokeFrame(metric, progress.get() * total - start))
  // Dash and gap are both as long as the stroke, so the offset decides how much of the dash shows:
  // of 30 units with 20 drawn, an offset of 10 leaves the first 20 visible.
  const line = useAnimatedProps(() => {
    const { drawn } = frame.get()
    // Even a line of no length would show its round end.
    return { strokeDashoffset: length - drawn, opacity: drawn > 0 ? visibleOpacity : hiddenOpacity }
  })
  // The pen shows just while its own stroke grows. The test on progress also hides it at the very
  // end, where rounding in `total - start` could leave the last stroke a hair short of its length.
  const dot = useAnimatedProps(() => {
    const { pen, isGrowing } = frame.get()
    return {
      cx: pen.x,
      cy: pen.y,
      opacity: isGrowing && progress.get() < 1 ? penOpacity : hiddenOpacity,
    }
  })
  const [ink, pen] = [useThemeColor('writing-ink'), useThemeColor('action')]
  return (
    <>
      <AnimatedPath
        d={path}
        fill="none"
        stroke={ink}
        strokeWidth={KANA_CHART.strokeWidth}
        strokeLinecap="round"
        strokeLinejoin="round"
        strokeDasharray={[length, length]}
        animatedProps={line}
      />
      <AnimatedCircle r={KANA_CHART.penRadius} fill={pen} animatedProps={dot} />
    </>
  )
}
