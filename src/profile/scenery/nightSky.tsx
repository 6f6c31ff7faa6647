/*
 * Draws the stars: fixed dots and two sparkles over the header, and a second field of dots for the
 * sky above it. `starlight` is the opacity of either field as a whole, so a sparkle's own swing is
 * multiplied by it. Only the sparkles move, by the clock that Stars passes on.
 */
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import Svg, { Circle, Path } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { swing, type Clock } from './useLoopClock'

/** In percent of the header. */
const SCENE_STARS = [
  [8, 11.2],
  [20, 18.8],
  [28, 7.6],
  [33, 26],
  [41, 6],
  [45, 21.2],
  [66, 8.4],
  [69, 21.6],
  [78, 14],
  [90, 6],
  [93, 20.8],
] as const

/** One is brightest when the other is faintest. */
const SPARKLES = [
  { left: '17%', top: '11.2%', from: 0.46, to: 1 },
  { left: '81%', top: '8.4%', from: 1, to: 0.46 },
] as const

export function Stars({ starlight, clock }: { starlight: number; clock: Clock }) {
  const [cool, warm] = [useThemeColor('scenery-cool-star'), useThemeColor('scenery-warm-star')]
  // Without a viewBox the positions are percentages and the radii are points, so the stars stay
  // round in a header of any shape. Even ones are larger and cool, odd ones smaller and warm.
  return (
    <View className="absolute inset-0" style={{ opacity: starlight }}>
      <Svg width="100%" height="100%">
        {SCENE_STARS.map(([x, y], index) => (
          <Circle
            key={x}
            cx={`${x}%`}
            cy={`${y}%`}
            r={index % 2 ? 0.8 : 1}
            fill={index % 2 ? warm : cool}
          />
        ))}
      </Svg>
      {SPARKLES.map((sparkle) => (
        <Sparkle key={sparkle.left} {...sparkle} color={warm} clock={clock} />
      ))}
    </View>
  )
}

/** The same stars, turned and spread so that the repetition doesn't show. */
export function UpperStars({ starlight }: { starlight: number }) {
  const cool = useThemeColor('scenery-cool-star')
  // The star at 8, 11.2 lands at 92, 74.6. With y from 6 to 26, the dots lie between 45 and 85
  // percent of the height.
  return (
    <Svg width="100%" height="100%" style={[StyleSheet.absoluteFill, { opacity: starlight }]}>
      {SCENE_STARS.map(([x, y]) => (
        <Circle key={x} cx={`${100 - x}%`} cy={`${97 - 2 * y}%`} r={0.8} fill={cool} />
      ))}
    </Svg>
  )
}

type SparkleProps = (typeof SPARKLES)[number] & { color: string; clock: Clock }

function Sparkle({ left, top, from, to, color, clock }: SparkleProps) {
  // At a clock value of 0.35 the two stand at 0.838 and 0.622; their sum stays 1.46.
  const twinkle = useAnimatedStyle(() => ({ opacity: swing(clock.get(), from, to) }))
  return (
    <Animated.View testID="scene-sparkle" style={[{ position: 'absolute', left, top }, twinkle]}>
      <Svg width={7} height={7} viewBox="0 0 10 10">
        <Path d="M5 0 L5.9 4.1 L10 5 L5.9 5.9 L5 10 L4.1 5.9 L0 5 L4.1 4.1 Z" fill={color} />
      </Svg>
    </Animated.View>
  )
}
