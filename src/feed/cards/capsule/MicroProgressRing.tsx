/*
 * Draws a small progress ring as a stack of views: a soft disc, the track, two arcs and a check,
 * with two halos behind them. `useRingMotion` turns the counts and the transition into animated
 * values, and the parts here only map those to opacity, scale and arc length. The plain `ratio`
 * picks the colours, while `displayedRatio` moves the arc.
 */
import type { ComponentProps, ReactNode } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import { FEED_RING_PRESENTATION as RING } from '@/ui/clip-geometry/clipPresentation'
import { useThemeColor } from '@/ui/theme/activeTheme'
import type { FeedTransition } from '../FeedTaskCapsule'
import { between } from '../motion'
import { useRingMotion } from './useRingMotion'

/**
 * `current` and `total` are counts, not shares. `size` is the drawn width and height, and the
 * shapes scale to it through the view box.
 */
type MicroProgressRingProps = {
  current: number
  total: number
  transition?: FeedTransition | null
  size?: number
  /** Lights up an empty ring. */
  active?: boolean
  animate?: boolean
}

const CENTRE = RING.viewBox / 2
/**
 * The line is centred on the radius, so half a stroke lies outside it. Taking off a whole stroke
 * leaves the other half as room before the edge of the view box.
 */
const CIRCLE = { cx: CENTRE, cy: CENTRE, r: CENTRE - RING.stroke }
const RING_CIRCUMFERENCE = 2 * Math.PI * CIRCLE.r
const LINE = { fill: 'none', strokeWidth: RING.stroke, strokeLinecap: 'round' } as const

/** Fills clockwise, and turns into a green check when it is full. */
export function MicroProgressRing(props: MicroProgressRingProps) {
  const { current, transition = null, size = 15, active = false, animate = true } = props
  // An empty task would divide by zero, so its total counts as 1 and 0 of 0 gives an empty ring.
  const total = props.total > 0 ? props.total : 1
  const motion = useRingMotion({ current, total, transition, animate })
  const { ratio, displayedRatio, doneBlend, checkScale } = motion
  const [action, known] = [useThemeColor('action'), useThemeColor('known')]
  const disc = useThemeColor('known-soft')
  // The theme hooks run at every render and only their argument depends on the state, which keeps
  // the order of hooks fixed.
  const track = useThemeColor(active && ratio === 0 ? 'action' : 'rule')
  // The bounds belong to the stronger colour: 0.7 already gives 'action' and 0.3 the warm one,
  // while 0.29 is still light.
  const arc = useThemeColor(
    ratio >= 0.7 ? 'action' : ratio >= 0.3 ? 'feed-progress-warm' : 'feed-progress-light',
  )
  const checkSize = between(
    checkScale,
    RING.checkBaseScale,
    RING.checkBaseScale + RING.checkScaleGain,
  )
  // Later layers cover earlier ones. The two arcs have the same length and trade opacity through
  // `doneBlend`, which blends the progress colour into the known one. The halos sit outside the
  // scaled view, so `ringScale` doesn't move them.
  return (
    <View aria-hidden style={{ width: size, height: size }}>
      <Halo
        progress={motion.actionHalo}
        color={action}
        peak={RING.advanceHaloPeakOpacity}
        expand={RING.advanceHaloExpand}
      />
      <Halo
        progress={motion.knownHalo}
        color={known}
        peak={RING.goalHaloPeakOpacity}
        expand={RING.goalHaloExpand}
      />
      <Animated.View style={{ flex: 1, transform: [{ scale: motion.ringScale }] }}>
        <Layer style={{ opacity: doneBlend }}>
          <Circle {...CIRCLE} fill={disc} />
        </Layer>
        <Layer>
          <Circle {...CIRCLE} {...LINE} stroke={track} />
        </Layer>
        <Arc ratio={displayedRatio} color={arc} opacity={between(doneBlend, 1, 0)} />
        <Arc ratio={displayedRatio} color={known} opacity={doneBlend} />
        <Layer style={{ opacity: checkScale, transform: [{ scale: checkSize }] }}>
          <Path
            d="M8.2 12.4 L10.9 15.1 L16.2 9.4"
            {...LINE}
            strokeLinejoin="round"
            stroke={known}
          />
        </Layer>
      </Animated.View>
    </View>
  )
}

type LayerProps = { style?: ComponentProps<typeof Animated.View>['style']; children: ReactNode }

/**
 * Every layer is a full-size view with its own `Svg`, so opacity and transforms can be animated on
 * the view instead of on the shapes.
 */
function Layer({ style, children }: LayerProps) {
  return (
    <Animated.View style={[StyleSheet.absoluteFill, style]}>
      <Svg width="100%" height="100%" viewBox={`0 0 ${RING.viewBox} ${RING.viewBox}`}>
        {children}
      </Svg>
    </Animated.View>
  )
}

type ArcProps = {
  ratio: Animated.Value
  color: string
  opacity: Animated.Value | Animated.AnimatedInterpolation<number>
}

/**
 * One dash as long as the circle is pushed out of sight by the offset: at a ratio of 0.25 the
 * offset is three quarters of the circumference and a quarter shows. An SVG circle starts at three
 * o'clock, hence the turn by -90 degrees to start at the top.
 */
function Arc({ ratio, color, opacity }: ArcProps) {
  // The round ends of an arc without length would still make a dot.
  const drawn = ratio.interpolate({
    inputRange: [RING.minArcRatio, RING.minArcRatio * 2],
    outputRange: [0, 1],
    extrapolate: 'clamp',
  })
  return (
    <Layer
      style={{ opacity: Animated.multiply(opacity, drawn), transform: [{ rotate: '-90deg' }] }}
    >
      <AnimatedCircle
        {...CIRCLE}
        {...LINE}
        stroke={color}
        strokeDasharray={[RING_CIRCUMFERENCE, RING_CIRCUMFERENCE]}
        strokeDashoffset={between(ratio, RING_CIRCUMFERENCE, 0)}
      />
    </Layer>
  )
}

/** Animated components are given `collapsable`, which a browser's shapes don't know. */
const AnimatedCircle = Animated.createAnimatedComponent(
  ({ collapsable: _, ...circle }: ComponentProps<typeof Circle> & { collapsable?: boolean }) => (
    <Circle {...circle} />
  ),
)

type HaloProps = { progress: Animated.Value; color: string; peak: number; expand: number }

/**
 * Opacity is 0 at both ends of `progress` and peaks right after the start, so a halo at rest can
 * stay mounted unseen.
 */
function Halo({ progress, color, peak, expand }: HaloProps) {
  const opacity = progress.interpolate({
    inputRange: [0, RING.minArcRatio, 1],
    outputRange: [0, peak, 0],
  })
  const scale = between(progress, RING.haloStartScale, RING.haloStartScale + expand)
  return (
    <Animated.View style={[styles.halo, { borderColor: color, opacity, transform: [{ scale }] }]} />
  )
}

const styles = StyleSheet.create({
  halo: { position: 'absolute', inset: 0, borderRadius: 999, borderWidth: 1.5 },
})
