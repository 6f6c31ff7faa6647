// A fox that looks over a card: its head goes behind the card, its paws before the card's top edge.
import { View } from 'react-native'
import Svg, { Ellipse, G } from 'react-native-svg'
import { FoxHead } from './FoxHead'
import { CANVAS } from './rig'
import { useFoxColors } from './useFoxColors'
import { useFoxPose } from './useFoxPose'

const DEFAULT_WIDTH = 82
/** The part of the canvas that shows: from the ears to the chin. */
const WINDOW = { left: 88, top: 20, width: 424, height: 352 }

/**
 * The outer view is as large as the window and clips; the inner one holds the whole canvas,
 * shifted so that the window's corner meets the clip's corner.
 */
export function OnboardingFoxPeekHead({
  width = DEFAULT_WIDTH,
  reactKey = 0,
}: {
  width?: number
  reactKey?: number
}) {
  // By default 82 / 424 is about 0.193 points per unit, which makes the view 68 high.
  const unit = width / WINDOW.width
  return (
    <View
      aria-hidden
      className="pointer-events-none overflow-hidden"
      style={{ width, height: Math.round(WINDOW.height * unit) }}
    >
      <View
        className="absolute"
        style={{
          left: -WINDOW.left * unit,
          top: -WINDOW.top * unit,
          width: CANVAS.width * unit,
          height: CANVAS.height * unit,
        }}
      >
        <BobbingHead unit={unit} reactKey={reactKey} />
      </View>
    </View>
  )
}

function BobbingHead({ unit, reactKey }: { unit: number; reactKey: number }) {
  const pose = useFoxPose('wave', reactKey)
  const headRot = 0.85 * pose.headRot
  // Adds a bob of up to 4 units either way, about three seconds long, to the pose's own height.
  const headY = pose.headY + 4 * Math.sin(2.1 * pose.elapsed)
  return <FoxHead unit={unit} pose={{ ...pose, headRot, headY }} colors={useFoxColors()} />
}

/**
 * Takes no pose, so the paws rest while the head moves. At width 82 the height rounds from 19.68
 * to 20, slightly more than the view box needs, and the drawing is centered in the spare room.
 */
export function OnboardingFoxPeekPaws({ width = DEFAULT_WIDTH }: { width?: number }) {
  const { shadow, fur, mitten } = useFoxColors()
  return (
    <Svg aria-hidden viewBox="0 0 120 28" width={width} height={Math.round(0.24 * width)}>
      {[26, 94].map((x) => (
        <G key={x}>
          <Ellipse cx={x} cy={22.5} rx={13.5} ry={4} fill={shadow} fillOpacity={0.14} />
          <Ellipse cx={x} cy={8.5} rx={11.5} ry={6.2} fill={fur} />
          <Ellipse cx={x} cy={14.5} rx={12.5} ry={7.8} fill={mitten} />
        </G>
      ))}
    </Svg>
  )
}
