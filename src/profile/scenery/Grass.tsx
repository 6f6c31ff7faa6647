/*
 * Draws two tufts of three blades that bend about their feet. Grass hands one clock to all six
 * blades, and each turns its value into an angle in an animated style, without a React render per
 * frame.
 */
import { View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { swing, useLoopClock, type Clock } from './useLoopClock'

/** `sway` is in degrees. The signs differ, so that the tufts sway against each other. */
const TUFTS = [
  { left: '13%', top: '72%', height: 26, sway: 8 },
  { left: '84%', top: '67%', height: 30, sway: -8 },
] as const

const SCENE_GRASS_BLADES = [
  { tilt: -40, height: '68%' },
  { tilt: 10, height: '93%' },
  { tilt: 49, height: '74%' },
] as const

/**
 * Without the bottom origin a blade would turn about its middle, and its foot would slide.
 */
const BLADE = {
  position: 'absolute',
  bottom: 0,
  width: 8,
  borderRadius: 4,
  transformOrigin: 'bottom',
} as const

export function Grass({ color, moving }: { color: string; moving: boolean }) {
  // At 0.25 `swing` is exactly halfway, so still grass stands at its plain `tilt`.
  const clock = useLoopClock(moving, { ms: 9300, rest: 0.25 })
  return TUFTS.map(({ sway, ...place }) => (
    <View key={place.left} className="absolute w-8 items-center" style={place}>
      {SCENE_GRASS_BLADES.map((blade) => (
        <Blade key={blade.tilt} {...blade} sway={sway} color={color} clock={clock} />
      ))}
    </View>
  ))
}

type BladeProps = (typeof SCENE_GRASS_BLADES)[number] & {
  sway: number
  color: string
  clock: Clock
}

function Blade({ tilt, height, sway, color, clock }: BladeProps) {
  // Tilt 10 with sway 8 goes from 2 to 18 degrees and back; with sway -8 it goes from 18 to 2.
  const bend = useAnimatedStyle(() => ({
    transform: [{ rotate: `${swing(clock.get(), tilt - sway, tilt + sway)}deg` }],
  }))
  return <Animated.View style={[BLADE, { height, backgroundColor: color }, bend]} />
}
