/*
 * Draws the endless progress animation of two balls that cross. One shared phase drives both, and
 * each ball works out its position, size and layer from it in an animated style, so the motion
 * needs no React render. The balls differ in colour and in the half of the cycle in which they go
 * right.
 */
import { useEffect } from 'react'
import { View } from 'react-native'
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
  type SharedValue,
} from 'react-native-reanimated'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { size, cycleMs, radiusRatio, startRatio, travelRatio, baseScale, frontGrowth, backShrink } =
  nativeVisualTokens.dualBall
const RADIUS = size * radiusRatio

/** Two balls that keep changing sides: one swells beneath while the other shrinks over it. */
export function DualBallProgress() {
  const phase = useSharedValue(0)
  useEffect(() => {
    // Runs evenly from 0 to 2, then jumps back to 0 without reversing; -1 repeats it without end,
    // so the cleanup has to cancel it. The easing is applied in each ball, for each half
    // separately.
    phase.set(withRepeat(withTiming(2, { duration: cycleMs, easing: Easing.linear }), -1))
    return () => cancelAnimation(phase)
  }, [phase])
  return (
    <View style={{ width: size, height: size, isolation: 'isolate' }}>
      <Ball phase={phase} forwardIn={0} color={useThemeColor('action')} />
      <Ball phase={phase} forwardIn={1} color={useThemeColor('progress-secondary')} />
    </View>
  )
}

type BallProps = {
  phase: SharedValue<number>
  /** The half of the cycle in which it moves to the right. */
  forwardIn: 0 | 1
  color: string | undefined
}

function Ball({ phase, forwardIn, color }: BallProps) {
  const motion = useAnimatedStyle(() => {
    // At phase 0.25 the floor is 0 and the first ball goes right; at 1.25 it is 1 and the second
    // one does.
    const forward = Math.floor(phase.get()) % 2 === forwardIn
    const progress = phase.get() % 1
    // Speeds up, then slows down: 0.25 becomes 0.125, 0.5 stays 0.5 and 0.75 becomes 0.875. Both
    // formulas give 0.5 in the middle, so there is no jump.
    const eased = progress < 0.5 ? 2 * progress ** 2 : 2 * progress * (2 - progress) - 1
    // 0 at both ends and 1 halfway, so the balls have their base size when they turn.
    const pulse = 1 - Math.abs(2 * eased - 1)
    // The centre's distance from the left edge. The returning ball mirrors it, and the radius is
    // taken off because the style moves the ball's edge.
    const travel = size * (startRatio + travelRatio * eased)
    return {
      zIndex: forward ? 0 : 1,
      transform: [
        { translateX: (forward ? travel : size - travel) - RADIUS },
        { scale: baseScale + (forward ? frontGrowth : -backShrink) * pulse },
      ],
    }
  })
  const shape = {
    top: size / 2 - RADIUS,
    width: 2 * RADIUS,
    height: 2 * RADIUS,
    borderRadius: RADIUS,
  }
  return (
    <Animated.View
      style={[
        { position: 'absolute', mixBlendMode: 'darken', backgroundColor: color },
        shape,
        motion,
      ]}
    />
  )
}
