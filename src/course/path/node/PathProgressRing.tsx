import { useEffect, useId } from 'react'
import { View } from 'react-native'
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedProps,
  useDerivedValue,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import Svg, { Circle, ClipPath, Defs, Path } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import { RING, ringGeometry } from './ringGeometry'

type PathProgressRingProps = {
  progress: number
  initialProgress: number
  /** It stands still otherwise. */
  active: boolean
  reducedMotion: boolean
}

const { width, height, ring } = COURSE_PATH_LAYOUT.node
const { size, viewBox, stroke, visibleOpacity, hiddenOpacity } = ring
const { centre, radius, headRadius } = RING
const AnimatedCircle = Animated.createAnimatedComponent(Circle)
const AnimatedPath = Animated.createAnimatedComponent(Path)

const circlePath = (r: number) =>
  `M ${centre - r} ${centre} a ${r} ${r} 0 1 0 ${2 * r} 0 a ${r} ${r} 0 1 0 ${-2 * r} 0 Z`
const STROKE_BAND = `${circlePath(centre)} ${circlePath(centre - stroke)}`
const CIRCLE = { cx: centre, cy: centre, r: radius, fill: 'none', strokeWidth: stroke }

/** Fills clockwise around a node as its lessons are done. */
export function PathProgressRing({
  progress,
  initialProgress,
  active,
  reducedMotion,
}: PathProgressRingProps) {
  const shown = useSharedValue(initialProgress)
  useEffect(() => {
    if (!active) return
    const timing = { duration: ring.durationMs, easing: Easing.linear }
    shown.set(reducedMotion ? progress : withTiming(progress, timing))
    return () => cancelAnimation(shown)
  }, [shown, progress, active, reducedMotion])

  const geometry = useDerivedValue(() => ringGeometry(shown.get()))
  const track = useAnimatedProps(() => ({
    opacity: geometry.get().showsTrack ? visibleOpacity : hiddenOpacity,
  }))
  // Under the grey track it would show as a fringe.
  const closed = useAnimatedProps(() => ({
    opacity: geometry.get().showsTrack ? hiddenOpacity : visibleOpacity,
  }))
  const headGap = useAnimatedProps(() => {
    const { head, showsHead } = geometry.get()
    return { cx: head.x, cy: head.y, opacity: showsHead ? visibleOpacity : hiddenOpacity }
  })
  const filled = useAnimatedProps(() => {
    const { arc, showsArc } = geometry.get()
    return { d: arc, opacity: showsArc ? visibleOpacity : hiddenOpacity }
  })

  const clipId = `path-tip-${useId().replace(/[^\w-]/g, '')}`
  const [canvas, action, rule] = [
    useThemeColor('canvas'),
    useThemeColor('action'),
    useThemeColor('rule'),
  ]
  return (
    <View
      testID="path-progress-ring"
      aria-hidden
      className="pointer-events-none absolute"
      style={{
        left: (width - size) / 2,
        top: (height - size) / 2,
        transform: [{ scaleY: ring.scaleY }],
      }}
    >
      <Svg width={size} height={size} viewBox={`0 0 ${viewBox} ${viewBox}`}>
        <Defs>
          <ClipPath id={clipId}>
            <Path d={STROKE_BAND} clipRule="evenodd" fillRule="evenodd" />
          </ClipPath>
        </Defs>
        <Circle cx={centre} cy={centre} r={centre} fill={canvas} />
        <AnimatedCircle {...CIRCLE} stroke={action} animatedProps={closed} />
        <AnimatedCircle {...CIRCLE} stroke={rule} animatedProps={track} />
        <AnimatedCircle
          r={headRadius}
          fill={canvas}
          clipPath={`url(#${clipId})`}
          animatedProps={headGap}
        />
        <AnimatedPath
          fill="none"
          stroke={action}
          strokeWidth={stroke}
          strokeLinecap="round"
          animatedProps={filled}
        />
      </Svg>
    </View>
  )
}
