/*
 * Decides by mood how the arms are held and what goes with them, then paints arms and things in
 * order of depth. An outfit's arm functions turn the current pose into joints for BentArmSvg, and
 * the painting component adds the side and the colors. Headwear is only named here, since it is
 * drawn with the head. Arms and things read the same pose separately, so a paw stays on its thing
 * only while both use matching speeds and reaches.
 */
import type { ComponentType } from 'react'
import { BentArmSvg } from './BentArmSvg'
import type { BentArmSvgProps } from './BentArmSvg'
import type { FoxMood, FoxPose } from './computePose'
import { Glasses, Headband, Headset } from './headwear'
import { Books, FilmCard, Pencil, Sparkles, Tablet } from './heldThings'
import { frameAt } from './rig'
import type { FoxPartProps, Point } from './rig'

type Arm = Omit<BentArmSvgProps, 'side' | 'furColor' | 'mittenColor'>
type Thing = ComponentType<FoxPartProps>

/** What a mood does with the arms, and what it holds and wears. */
export type Outfit = {
  left(pose: FoxPose): Arm
  /** Without it, the right arm hangs down. */
  right?(pose: FoxPose): Arm
  BehindArms?: Thing
  BetweenArms?: Thing
  BeforeArms?: Thing
  Headwear?: Thing
}

const { sin, cos, max, PI } = Math

const arm = (shoulder: Point, elbow: Point, wrist: Point, pawAngleDeg: number): Arm => ({
  shoulder,
  elbow,
  wrist,
  pawAngleDeg,
})
const withThumb = (plain: Arm): Arm => ({ ...plain, showThumb: true })

const LEFT: Point = [236, 412]
const RIGHT: Point = [364, 412]

function wavingArm({ waveOsc: wave }: FoxPose): Arm {
  const [x, y] = [166 + 4 * wave, 444 - 3 * wave]
  // With y downwards, -114 degrees points up and slightly left. The wrist stays 56 units from the
  // elbow, so the forearm swings without changing length: at wave 0, the elbow at 166, 444 puts it
  // near 143, 393.
  const forearm = ((-114 + 16 * wave) * PI) / 180
  const wrist: Point = [x + 56 * cos(forearm), y + 56 * sin(forearm)]
  return withThumb(arm([236, 408], [x, y], wrist, -24 + 22 * wave))
}

function ReadyCard({ pose, colors }: FoxPartProps) {
  // Speed 3 and reach 4 are those of both wrists in the ready outfit; change them together.
  const transform = frameAt(300, 478 + 4 * sin(3 * pose.elapsed))
  return <FilmCard colors={colors} transform={transform} sprockets />
}

function DancingCard({ pose, colors }: FoxPartProps) {
  const beat = sin(4.2 * pose.elapsed)
  // The card tilts 3 degrees clockwise at its lowest point and as far the other way at its
  // highest.
  return <FilmCard colors={colors} transform={frameAt(300, 478 + 4 * beat, 3 * beat)} />
}

/**
 * The record type demands an entry for every mood, so a new mood does not compile without an
 * outfit.
 */
export const OUTFITS: Record<FoxMood, Outfit> = {
  wave: { left: wavingArm },
  guide: {
    left: () => arm(LEFT, [186, 468], [228, 502], 54),
    // A full pump lifts the wrist from 418 to 406 and the elbow half as far.
    right: ({ guidePump: pump }) =>
      withThumb(arm([364, 410], [426, 456 - 6 * pump], [422, 418 - 12 * pump], 8 - 6 * pump)),
  },
  tablet: {
    left: () => arm(LEFT, [182, 476], [222, 492], 36),
    BetweenArms: Tablet,
    // The paw sinks by 5 when the fox looks up, and joy lifts it by up to 10: looking down at full
    // pulse gives 488 - 10 = 478.
    right: ({ lookingAtTablet, reactPulse }) =>
      arm(RIGHT, [416, 470], [378, 488 + 5 * (1 - lookingAtTablet) - 10 * reactPulse], -34),
  },
  listen: {
    left: ({ elapsed: t }) => withThumb(arm(LEFT, [186, 478], [254, 486 + 2.5 * sin(3.4 * t)], 48)),
    // The minus sets this paw against the left one: 483.5 when that is at 488.5.
    right: ({ elapsed: t }) =>
      withThumb(arm(RIGHT, [414, 478], [346, 486 - 2.5 * sin(3.4 * t)], -48)),
  },
  ready: {
    BehindArms: ReadyCard,
    left: ({ elapsed: t }) => arm(LEFT, [182, 476], [224, 494 + 4 * sin(3 * t)], 38),
    right: ({ elapsed: t }) => arm(RIGHT, [418, 476], [376, 494 + 4 * sin(3 * t)], -38),
  },
  scholar: {
    BehindArms: Books,
    left: () => arm(LEFT, [178, 476], [222, 496], 42),
    BetweenArms: Pencil,
    right: ({ elapsed: t }) =>
      withThumb(arm([364, 410], [424, 452], [424, 418 - 5 * sin(2.2 * t)], 10)),
    Headwear: Glasses,
  },
  headphones: {
    BehindArms: DancingCard,
    left: ({ elapsed: t }) => arm(LEFT, [182, 474], [224, 492 + 4 * sin(4.2 * t)], 36),
    right: ({ elapsed: t }) => arm(RIGHT, [418, 474], [376, 492 + 4 * sin(4.2 * t)], -36),
    Headwear: Headset,
  },
  allin: {
    left({ elapsed }) {
      const punch = max(0, sin(5.6 * elapsed))
      return withThumb(arm([236, 408], [170, 446 - 10 * punch], [172, 396 - 18 * punch], -12))
    },
    right({ elapsed }) {
      // The added 0.8 puts this arm about 0.14 s ahead of the left, and the maximum with 0 lets it
      // rest between punches.
      const punch = max(0, sin(5.6 * elapsed + 0.8))
      return withThumb(arm([364, 408], [430, 446 - 10 * punch], [428, 396 - 18 * punch], 12))
    },
    BeforeArms: Sparkles,
    Headwear: Headband,
  },
}

export function ArmsAndThings({ outfit, ...part }: FoxPartProps & { outfit: Outfit }) {
  // The tablet and the pencil cover the left arm but lie under the right one, because they are
  // painted between the two.
  const { left, right, BehindArms, BetweenArms, BeforeArms } = outfit
  const paint = { furColor: part.colors.fur, mittenColor: part.colors.mitten }
  return (
    <>
      {BehindArms && <BehindArms {...part} />}
      <BentArmSvg side="left" {...left(part.pose)} {...paint} />
      {BetweenArms && <BetweenArms {...part} />}
      {right && <BentArmSvg side="right" {...right(part.pose)} {...paint} />}
      {BeforeArms && <BeforeArms {...part} />}
    </>
  )
}
