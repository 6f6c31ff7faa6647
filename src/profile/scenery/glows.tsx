/*
 * Paints the soft light of the moon and the sun. Both place a box wider than the header by the
 * scene's arc position and let Glow fill it with a radial gradient. The moon's light holds still
 * at the strength of `starlight`; the sun's breathes with the clock it is handed, multiplied by
 * `daylight`.
 */
import { View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import Svg, { Defs, RadialGradient, Rect, Stop } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { useDrawingId } from '@/ui/useDrawingId'
import type { ProfileScene } from './profileSceneryAt'
import { swing, type Clock } from './useLoopClock'

/**
 * 69 is half the box's width, so the glow is centred on `night.x`. Half its height is 51, so the
 * centre lies 15 percent above `night.y`.
 */
export function MoonGlow({ scene: { night, starlight } }: { scene: ProfileScene }) {
  const light = useThemeColor('scenery-cool-light')
  return (
    <View
      className="absolute h-[102%] w-[138%]"
      style={{ left: `${night.x - 69}%`, top: `${night.y - 66}%`, opacity: starlight }}
    >
      <Glow
        ellipse={{ cx: 50, cy: 50, rx: 50, ry: 50 }}
        stops={[
          [0, light, 0.18],
          [0.37, light, 0.095],
          [0.75, light, 0],
        ]}
      />
    </View>
  )
}

export function SunGlow({
  scene: { day, daylight },
  clock,
}: {
  scene: ProfileScene
  clock: Clock
}) {
  const light = useThemeColor('scenery-warm-light')
  const ambient = useThemeColor('scenery-warm-ambient')
  // At a clock value of 0.35 the swing is 0.7 of the way: opacity 0.924 × `daylight`, scale
  // 1.0215.
  const breath = useAnimatedStyle(() => ({
    opacity: swing(clock.get(), 0.84, 0.96) * daylight,
    transform: [{ scale: swing(clock.get(), 0.99, 1.035) }],
  }))
  // Its way is wider than the sun's arc, so that it rises and sets beyond the edges.
  const centre = 50 + (day.x - 50) * 1.4
  // An x of 88 gives a centre of 103.2 and an x of 12 one of -3.2. 72.5 is half the box's width.
  return (
    <Animated.View style={[SUN_BOX, { left: `${centre - 72.5}%`, top: `${day.y - 60}%` }, breath]}>
      <Glow
        ellipse={{ cx: 52, cy: 47, rx: 57, ry: 55 }}
        stops={[
          [0, light, 0.5],
          [0.32, light, 0.3],
          [0.53, ambient, 0.14],
          [0.76, ambient, 0],
        ]}
      />
    </Animated.View>
  )
}

const SUN_BOX = { position: 'absolute', width: '145%', height: '90%' } as const

type GlowProps = {
  /** In percent of its box. */
  ellipse: { cx: number; cy: number; rx: number; ry: number }
  /**
   * The last stop needs opacity 0 and an offset short of the box's nearest edge, or the glow ends
   * in a hard line. For the sun that edge is at (100 - 52) / 57 = 0.84, beyond its last stop at
   * 0.76.
   */
  stops: readonly (readonly [offset: number, color: string, opacity: number])[]
}

/** A browser's gradient has one radius only: it is drawn as a circle, and stretched. */
function Glow({ ellipse: { cx, cy, rx, ry }, stops }: GlowProps) {
  const glow = `${useDrawingId()}-glow`
  // Measures the box in radii, with the ellipse's centre at 0, 0. The moon's 50s give -1, -1, 2,
  // 2. As no aspect ratio is kept, the unit circle stretches into the ellipse.
  const [left, top, width, height] = [-cx / rx, -cy / ry, 100 / rx, 100 / ry]
  return (
    <Svg
      width="100%"
      height="100%"
      preserveAspectRatio="none"
      viewBox={`${left} ${top} ${width} ${height}`}
    >
      <Defs>
        <RadialGradient id={glow} gradientUnits="userSpaceOnUse" cx={0} cy={0} fx={0} fy={0} r={1}>
          {stops.map(([offset, color, opacity]) => (
            <Stop key={offset} offset={offset} stopColor={color} stopOpacity={opacity} />
          ))}
        </RadialGradient>
      </Defs>
      <Rect x={left} y={top} width={width} height={height} fill={`url(#${glow})`} />
    </Svg>
  )
}
