import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from '../blueprintLayout'

/** From the middle of the stage. `rotZ` turns a card clockwise, `rotY` tilts it. */
export type CardPose = {
  x: number
  y: number
  rotZ: number
  rotY: number
  scale: number
  opacity: number
}
export type DeckSlotPose = Readonly<CardPose & { zIndex: number }>

/** A card that is held or thrown is in front of every slot. */
export const Z_IN_HAND = LAYOUT.zCard0 + 10

const TOP: DeckSlotPose = {
  x: 0,
  y: 0,
  rotZ: 0,
  rotY: 0,
  scale: LAYOUT.stackScale0,
  opacity: LAYOUT.stackOpacity0,
  zIndex: LAYOUT.zCard0,
}

/** The fanned deck, by depth. */
export const DECK_SLOT_POSES: readonly DeckSlotPose[] = [
  TOP,
  ...([1, 2, 3, 4] as const).map((depth) => ({
    x: LAYOUT[`stackOffsetX${depth}`],
    y: LAYOUT[`stackOffsetY${depth}`],
    rotZ: LAYOUT[`stackRotate${depth}`],
    rotY: 0,
    scale: LAYOUT[`stackScale${depth}`],
    opacity: LAYOUT[`stackOpacity${depth}`],
    zIndex: LAYOUT[`zCard${depth}`],
  })),
]

const folded = (y: number, scale: number, opacity: number): Readonly<CardPose> => ({
  x: 0,
  y,
  rotZ: 0,
  rotY: 0,
  scale,
  opacity,
})

/** The closed deck shows three cards. */
const FOLDED_POSES = [
  folded(0, LAYOUT.stackScale0, LAYOUT.stackOpacity0),
  folded(LAYOUT.foldedOffsetY1, LAYOUT.foldedScale1, LAYOUT.foldedOpacity1),
  folded(LAYOUT.foldedOffsetY2, LAYOUT.foldedScale2, LAYOUT.foldedOpacity2),
  folded(LAYOUT.foldedOffsetY2, LAYOUT.foldedScaleHidden, LAYOUT.dealStartOpacity),
]

/** 0 for the top card. */
export const getDepthForCard = (index: number, topIndex: number, cardCount: number) =>
  (index - topIndex + cardCount) % cardCount

export const getSlotPose = (depth: number) => atDepth(DECK_SLOT_POSES, depth)
export const getFoldedSlotPose = (depth: number) => atDepth(FOLDED_POSES, depth)

const atDepth = <Pose>(poses: readonly Pose[], depth: number) =>
  poses[Math.max(0, Math.min(depth, poses.length - 1))]!
