/*
 * Draws an arm as one thick curved stroke through its three joints, and the paw in a frame of its
 * own at the wrist, so that the paw's shapes turn with it.
 */
import { Ellipse, G, Path } from 'react-native-svg'
import { line } from '@/onboarding/shared/drawing'
import { curve, frameAt } from './rig'
import type { Point } from './rig'

export type BentArmSvgProps = {
  shoulder: Point
  elbow: Point
  wrist: Point
  /** Clockwise. At 0 the paw points up. */
  pawAngleDeg: number
  side: 'left' | 'right'
  showThumb?: boolean
  furColor: string
  mittenColor: string
}

export function BentArmSvg(arm: BentArmSvgProps) {
  // Mirrors the thumb: its x is 21 on a left arm and -21 on a right one.
  const inward = arm.side === 'left' ? 1 : -1
  return (
    <>
      <Path d={curve(arm.shoulder, arm.elbow, arm.wrist)} {...line(arm.furColor, 44)} />
      <G transform={frameAt(...arm.wrist, arm.pawAngleDeg)} fill={arm.mittenColor}>
        <Ellipse cy={-26} rx={25} ry={32} />
        {arm.showThumb && (
          <Ellipse rx={13} ry={12} transform={frameAt(21 * inward, -22, 20 * inward)} />
        )}
      </G>
    </>
  )
}
