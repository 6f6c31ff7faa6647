/*
 * Draws the fox's head from three pictures, with eyes and headwear as vector shapes above them.
 * The pose turns and shifts the head as a whole, while each ear also turns about its own pivot
 * inside it. The head stays transparent until its pictures have reported that they are displayed,
 * and a flag outside the component lets later foxes skip that wait.
 */
import { useCallback, useEffect, useState, type ReactNode } from 'react'
import { ClipPath, Defs, Ellipse, G, Path, Rect } from 'react-native-svg'
import { line } from '@/onboarding/shared/drawing'
import { clamp01 } from '@/lib/interpolation'
import { useDrawingId } from '@/ui/useDrawingId'
import earLeft from '../../../assets/onboarding/rig/ear-left.png'
import earRight from '../../../assets/onboarding/rig/ear-right.png'
import head from '../../../assets/onboarding/rig/head.png'
import { Joint, Picture, Shapes, curve } from './rig'
import type { FoxPartProps } from './rig'

type Props = FoxPartProps & { unit: number; headwear?: ReactNode }

/**
 * Must match the number of pictures below that report to onDisplay. If it were higher, the first
 * head would never appear.
 */
const PICTURES = 3
/** The pictures are decoded. A later fox has its head from its first frame on. */
let wasWhole = false

export function FoxHead({ unit, headwear, ...part }: Props) {
  const { headRot, headY, earLeftRot, earRightRot, happyFace } = part.pose
  const [displayed, setDisplayed] = useState(wasWhole ? PICTURES : 0)
  // Adds to the latest count, so reports that arrive together are all counted.
  const onDisplay = useCallback(() => setDisplayed((before) => before + 1), [])
  // The eyes are no pictures, and would be there before the face.
  const isWhole = displayed >= PICTURES
  // Only ever turns the flag on, so a fox that is still loading cannot take it back.
  useEffect(() => void (wasWhole ||= isWhole), [isWhole])
  const Eye = happyFace > 0.08 ? HappyEye : OpenEye
  return (
    <Joint
      unit={unit}
      pivot={[299.5, 378]}
      degrees={headRot}
      down={headY}
      opacity={isWhole ? 1 : 0}
    >
      <Joint unit={unit} pivot={[214, 184]} degrees={earLeftRot}>
        <Picture source={earLeft} onDisplay={onDisplay} />
      </Joint>
      <Joint unit={unit} pivot={[386, 184]} degrees={earRightRot}>
        <Picture source={earRight} onDisplay={onDisplay} />
      </Joint>
      <Picture source={head} onDisplay={onDisplay} />
      <Shapes>
        <Eye side={-1} {...part} />
        <Eye side={1} {...part} />
        {headwear}
      </Shapes>
    </Joint>
  )
}

type EyeProps = FoxPartProps & { side: -1 | 1 }

const NOSE_X = 300
const EYE_Y = 275

/**
 * The lid is a rectangle in the colour of the fur that comes down as blink grows. At 1 it reaches
 * from 238 to 312 and covers the white, which ends at 308. The line of the closed eye appears from
 * 0.55 on.
 */
function OpenEye({ side, pose: { gazeX, gazeY, blink }, colors }: EyeProps) {
  const clip = useDrawingId()
  const x = NOSE_X + 61 * side
  const white = { cx: x, cy: EYE_Y, rx: 32, ry: 33 }
  // At rest both look a little towards the nose.
  const [cx, cy] = [x - 10 * side + gazeX, EYE_Y + gazeY]
  return (
    <>
      <Defs>
        <ClipPath id={clip}>
          <Ellipse {...white} />
        </ClipPath>
      </Defs>
      <G clipPath={`url(#${clip})`}>
        <Ellipse {...white} fill={colors.canvas} />
        <Ellipse cx={cx} cy={cy} rx={22} ry={26} fill={colors.iris} />
        <Ellipse cx={cx} cy={cy} rx={14} ry={18} fill={colors.pupil} />
        <Ellipse cx={cx - 5} cy={cy - 8} rx={5.5} ry={6} fill={colors.canvas} />
        {blink > 0.02 && (
          <Rect x={x - 36} y={238} width={72} height={74 * blink} fill={colors.fur} />
        )}
        {blink > 0.55 && (
          <Path d={curve([x - 21, 280], [x, 296], [x + 21, 280])} {...line(colors.outline, 6.5)} />
        )}
      </G>
    </>
  )
}

/**
 * A patch of fur fades in with the strength, but the curved line is fully drawn from the start.
 */
function HappyEye({ side, pose, colors }: EyeProps) {
  const x = NOSE_X + 60 * side
  const strength = clamp01(pose.happyFace)
  return (
    <>
      <Ellipse cx={x} cy={273} rx={40} ry={37} fill={colors.fur} fillOpacity={strength} />
      <Path d={curve([x - 22, 282], [x, 260], [x + 22, 282])} {...line(colors.outline, 8.5)} />
    </>
  )
}
