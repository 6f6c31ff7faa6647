/*
 * Draws what the fox wears on its head, as shapes placed directly in canvas units. Each component
 * returns a fragment, so it needs an svg layer with the canvas's view box around it. The glasses
 * hold still, while the headset and the headband work out their movement from the pose's elapsed
 * seconds and keep no state. Later shapes cover earlier ones, so the order in a fragment is its
 * depth.
 */
import { Circle, G, Path, Rect } from 'react-native-svg'
import { line } from '@/onboarding/shared/drawing'
import { curve } from './rig'
import type { FoxPartProps } from './rig'

const { sin, cos } = Math

export function Glasses({ colors }: FoxPartProps) {
  return (
    <>
      <G fill={colors.canvas} fillOpacity={0.16} stroke={colors.outline} strokeWidth={8.5}>
        <Circle cx={239} cy={276} r={43} />
        <Circle cx={361} cy={276} r={43} />
      </G>
      <Path d="M282 270 Q300 256 318 270" {...line(colors.outline, 8)} />
      <Path d="M196 270 L152 256 M404 270 L448 256" {...line(colors.outline, 7.5)} />
    </>
  )
}

export function Headset({ pose, colors }: FoxPartProps) {
  // Moves the ends of both outer curves together and apart while their bends stay put: at 1 the
  // first spans y 260 to 292, at -1 it spans 252 to 300.
  const swell = sin(5 * pose.elapsed)
  return (
    <>
      <Path d="M140 262 C140 104.7 460 104.7 460 262" {...line(colors.mitten, 18)} />
      <Path d="M149 250 C156 120.7 444 120.7 451 250" {...line(colors.sheet, 6)} />
      <G fill={colors.mitten}>
        <Rect x={118} y={240} width={38} height={74} rx={19} />
        <Rect x={444} y={240} width={38} height={74} rx={19} />
      </G>
      <G fill={colors.sheet}>
        <Rect x={144} y={248} width={16} height={58} rx={8} />
        <Rect x={440} y={248} width={16} height={58} rx={8} />
      </G>
      <Path
        d={curve([498, 256 + 4 * swell], [514, 276], [498, 296 - 4 * swell])}
        {...line(colors.action, 7)}
        opacity={0.85}
      />
      <Path
        d={curve([516, 244 + 5 * swell], [538, 276], [516, 308 - 5 * swell])}
        {...line(colors.warning, 6)}
        opacity={0.75}
      />
    </>
  )
}

export function Headband({ pose, colors }: FoxPartProps) {
  // The slightly different speeds let the two ends drift in and out of step.
  const [upper, lower] = [7 * pose.elapsed, 7.5 * pose.elapsed]
  // The starting point is fixed, so the end stays attached to the band while its bend and tip
  // sway.
  const upperEnd = curve(
    [426, 210],
    [468 + 10 * sin(upper), 194 + 8 * cos(upper)],
    [498 + 14 * sin(upper), 218 + 10 * sin(upper)],
  )
  const lowerEnd = curve(
    [424, 220],
    [464 + 8 * cos(lower), 232 + 8 * sin(lower)],
    [488 + 12 * cos(lower), 252 + 8 * cos(lower)],
  )
  return (
    <>
      <Path d={upperEnd} {...line(colors.sheet, 18)} />
      <Path d={lowerEnd} {...line(colors.canvas, 14)} />
      <Path d="M170 218 Q300 186 430 218 L434 242 Q300 210 166 242 Z" fill={colors.canvas} />
      <Circle cx={300} cy={214} r={11} fill={colors.action} />
    </>
  )
}
