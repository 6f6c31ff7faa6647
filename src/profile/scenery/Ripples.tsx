/*
 * Draws four streaks that drift over the water and fade in and out on the way. Each has a clock of
 * its own, and different lengths and delays keep them out of step.
 */
import { useWindowDimensions } from 'react-native'
import Animated, { interpolate, useAnimatedStyle } from 'react-native-reanimated'
import { useLoopClock } from './useLoopClock'

/** In one pass each travels a share of the window's width to the right, and `rise` points down. */
const SCENE_RIPPLES = [
  { x: '8%', y: '65.4%', width: 26, travel: 0.1, rise: 4, ms: 6200, delay: 0 },
  { x: '29%', y: '70%', width: 20, travel: 0.12, rise: -4, ms: 7400, delay: 1100 },
  { x: '61%', y: '66%', width: 26, travel: 0.13, rise: -8, ms: 6500, delay: 2300 },
  { x: '83%', y: '61.7%', width: 17, travel: 0.09, rise: -3, ms: 6100, delay: 3200 },
] as const

const STREAK = { position: 'absolute', height: 3, borderRadius: 1.5 } as const

type RipplesProps = { color: string; moving: boolean }

export const Ripples = (props: RipplesProps) =>
  SCENE_RIPPLES.map((ripple) => <Ripple key={ripple.x} {...ripple} {...props} />)

function Ripple(props: RipplesProps & (typeof SCENE_RIPPLES)[number]) {
  const { x, y, width, travel, rise, ms, delay, color, moving } = props
  const clock = useLoopClock(moving, { ms, delay, rest: 0.35 })
  // In points: a travel of 0.1 in a window 400 wide gives 40.
  const way = useWindowDimensions().width * travel
  // Opacity is 0 at both ends of a pass, which hides the jump back to the start and the wait
  // before the first pass. At rest, 0.35, it is 0.76 - 0.1 × 0.11 / 0.42, about 0.734, so the
  // still picture has ripples. The shifts stand before the scale, so that it doesn't stretch them.
  const flow = useAnimatedStyle(() => {
    const moment = clock.get()
    return {
      opacity: interpolate(moment, [0, 0.24, 0.66, 1], [0, 0.76, 0.66, 0]),
      transform: [
        { translateX: way * moment },
        { translateY: rise * moment },
        { scaleX: interpolate(moment, [0, 1], [0.7, 1.13]) },
      ],
    }
  })
  return (
    <Animated.View
      testID="scene-ripple"
      style={[STREAK, { left: x, top: y, width, backgroundColor: color }, flow]}
    />
  )
}
