/*
 * Scales the fox's canvas to fit a square and stacks its layers there, the ground shadow first and
 * the jointed body over it. The pose hook sits in the memoised body, so its state updates render
 * again from there down and leave the square and the shadow alone. Within the body, one pose and
 * one set of colors go to the head, arms and things, while the mood's outfit decides whether the
 * hanging right arm is drawn.
 */
import { memo } from 'react'
import { View } from 'react-native'
import { Ellipse } from 'react-native-svg'
import armRight from '../../../assets/onboarding/rig/arm-right.png'
import tail from '../../../assets/onboarding/rig/tail.png'
import torso from '../../../assets/onboarding/rig/torso.png'
import type { FoxMood } from './computePose'
import { FoxHead } from './FoxHead'
import { ArmsAndThings, OUTFITS } from './outfits'
import { CANVAS, Joint, Picture, Shapes } from './rig'
import { useFoxColors } from './useFoxColors'
import { useFoxPose } from './useFoxPose'

export type OnboardingFoxProps = {
  mood: FoxMood
  /** The side of its square. */
  size: number
  /** Count it up to make the fox glad for a moment. */
  reactKey?: number
}

/** Leaves room for a leap and for spread ears. */
const SQUARE_IN_UNITS = CANVAS.height * 1.16

/** The mascot, moving by itself. What shows it is not drawn again for its frames. */
export function OnboardingFox({ mood, size, reactKey = 0 }: OnboardingFoxProps) {
  // The canvas is 656 high, so the square is 760.96 units; a size of 380 gives about 0.5 points
  // per unit and a canvas of roughly 299 by 328.
  const unit = size / SQUARE_IN_UNITS
  return (
    <View
      aria-hidden
      className="pointer-events-none items-center justify-center"
      style={{ width: size, height: size }}
    >
      <View style={{ width: CANVAS.width * unit, height: CANVAS.height * unit }}>
        <GroundShadow />
        <Body mood={mood} unit={unit} reactKey={reactKey} />
      </View>
    </View>
  )
}

/**
 * Stays outside the body's joint, so it keeps its shape while the body stretches.
 */
function GroundShadow() {
  const { shadow } = useFoxColors()
  return (
    <Shapes>
      <Ellipse cx={299.5} cy={634} rx={138} ry={20} fill={shadow} fillOpacity={0.1} />
    </Shapes>
  )
}

const Body = memo(function Body({
  mood,
  unit,
  reactKey,
}: {
  mood: FoxMood
  unit: number
  reactKey: number
}) {
  const pose = useFoxPose(mood, reactKey)
  const part = { pose, colors: useFoxColors() }
  const outfit = OUTFITS[mood]
  return (
    <Joint unit={unit} pivot={[299.5, 626]} stretch={[pose.rootScaleX, pose.rootScaleY]}>
      <Joint unit={unit} pivot={[376, 516]} degrees={pose.tailRot}>
        <Picture source={tail} />
      </Joint>
      {!outfit.right && (
        <Joint unit={unit} pivot={[367, 402]} degrees={2 * Math.sin(2.1 * pose.elapsed)}>
          <Picture source={armRight} />
        </Joint>
      )}
      <Picture source={torso} />
      <FoxHead unit={unit} headwear={outfit.Headwear && <outfit.Headwear {...part} />} {...part} />
      <Shapes>
        <ArmsAndThings outfit={outfit} {...part} />
      </Shapes>
    </Joint>
  )
})
