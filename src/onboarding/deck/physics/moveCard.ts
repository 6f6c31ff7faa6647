/*
 * Moves one card through one substep. The card's phase selects a handler, which springs the body
 * towards a target, sets its zIndex and may change the phase: a throw runs from swing-out through
 * tuck-back to stack. Slots are looked up by depth, so once a throw hands on topIndex, the resting
 * cards head for their new slots unprompted. Bodies are changed in place, and deal and swing also
 * write to the shared world.
 */
import { clamp, clamp01, lerp } from '@/lib/interpolation'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from '../blueprintLayout'
import { depthOf, topBody } from './deckWorld'
import type { DeckCardBody, DeckPhysicsWorld } from './deckWorld'
import { catchGlare, FAINTEST_SHEEN, sweepDealSheen } from './sheen'
import { getFoldedSlotPose, getSlotPose, Z_IN_HAND } from './slotPoses'
import type { CardPose } from './slotPoses'
import { integrateSpring, SPRINGS } from './springs'

type Substep = {
  world: DeckPhysicsWorld
  seconds: number
  /** From 0 to 1: how far the cards below have followed the top one out of its slot. */
  pull: number
}

const TUCK_VY = 110
const NEW_TOP_KICK_VY = -55

/** Moves a card of a deck that is being dealt, or is ready, as its phase asks. */
export const moveCard = (body: DeckCardBody, substep: Substep): void =>
  MOVES[body.phase](body, substep)

/**
 * The handlers are hoisted function declarations. As constants further down they would not exist
 * yet when this table is built.
 */
const MOVES = {
  dealing: deal,
  dragging: follow,
  'swing-out': swing,
  'tuck-back': tuck,
  stack: rest,
  claiming: rest,
}

function deal(body: DeckCardBody, { world, seconds }: Substep): void {
  const clock = world.elapsedDealMs
  const depth = depthOf(world, body)
  const slot = getSlotPose(depth)
  // Until the delay has passed the cards travel as a closed deck, and from then on each springs to
  // its own fanned slot.
  if (clock >= LAYOUT.dealFanDelayMs) {
    world.fanSoundFired = true
    integrateSpring(body, slot, SPRINGS.fan, seconds)
  } else integrateSpring(body, getFoldedSlotPose(depth), SPRINGS.deal, seconds)
  // The fade follows the clock and not a spring: half-way through it, a card has half its slot's
  // opacity. Its speed is cleared so that none is left for the springs of later phases.
  body.opacity = slot.opacity * clamp01(clock / LAYOUT.dealFadeInMs)
  body.vOpacity = 0
  body.zIndex = slot.zIndex
  if (depth === 0 && clock >= LAYOUT.dealSheenStartMs) sweepDealSheen(body, clock)

  // Position alone is not enough, since a card may cross its slot at speed.
  const hasArrived =
    distance(body, slot) < 0.8 &&
    Math.abs(body.rotZ - slot.rotZ) < 0.15 &&
    Math.max(Math.abs(body.vx), Math.abs(body.vy)) < 6
  if (hasArrived && clock >= LAYOUT.dealFanSettleMs) body.phase = 'stack'
}

function follow(body: DeckCardBody, { world, seconds }: Substep): void {
  const { dragTargetX: x, dragTargetY: y, dragPointerVx, dragPivotWeight } = world
  const sway = within(dragPointerVx * LAYOUT.dragVelocitySwayFactor, LAYOUT.dragVelocitySwayMaxDeg)
  const rotZ = x * LAYOUT.dragRotateFactor * dragPivotWeight + sway
  const rotY = within(x * LAYOUT.dragTiltYFactor, LAYOUT.dragTiltYMaxDeg)
  // Three springs share the body, each tuned for the axes that its target names.
  integrateSpring(body, { x, y }, SPRINGS.drag, seconds)
  integrateSpring(body, { rotZ, rotY }, SPRINGS.dragTurn, seconds)
  integrateSpring(body, { scale: LAYOUT.dragHoldScale, opacity: 1 }, SPRINGS.hold, seconds)
  body.zIndex = Z_IN_HAND
  catchGlare(body)
}

function swing(body: DeckCardBody, { world, seconds }: Substep): void {
  const side = body.swingDir
  const apex = {
    x: side * LAYOUT.swingApexX,
    y: LAYOUT.swingApexY,
    rotZ: side * LAYOUT.swingApexRotZ,
    rotY: side * LAYOUT.swingApexRotY,
    scale: LAYOUT.swingApexScale,
  }
  integrateSpring(body, apex, SPRINGS.swing, seconds)
  body.zIndex = Z_IN_HAND
  catchGlare(body)
  // The throw ends at this distance and not at the apex. The spring has to carry the card that
  // far, or it would stay in swing-out and the deck would refuse the next grab.
  if (Math.abs(body.x) < LAYOUT.swingTriggerTuckX) return

  body.phase = 'tuck-back'
  body.zIndex = LAYOUT.zTuckBehind
  // The outward speed is replaced by one back towards the middle.
  body.vx = -side * LAYOUT.tuckReturnBoostVx
  body.vy = TUCK_VY
  if (body.idIndex !== world.topIndex) return
  world.topIndex = (world.topIndex + 1) % world.cardCount
  // Has to follow the change of topIndex, so that the kick goes to the new top card. It is added
  // to whatever speed that card has.
  topBody(world).vy += NEW_TOP_KICK_VY
}

function tuck(body: DeckCardBody, { world, seconds }: Substep): void {
  const slot = getSlotPose(depthOf(world, body))
  integrateSpring(body, slot, SPRINGS.tuck, seconds)
  // The tolerance is loose because the stack phase finishes the approach. Until then the card
  // stays behind the others.
  const hasArrived = distance(body, slot) < 12 && Math.abs(body.vx) < 40
  body.zIndex = hasArrived ? slot.zIndex : LAYOUT.zTuckBehind
  body.sheenOpacity *= hasArrived ? 0 : 0.85
  if (hasArrived) body.phase = 'stack'
}

function rest(body: DeckCardBody, { world, seconds, pull }: Substep): void {
  const depth = depthOf(world, body)
  const slot = getSlotPose(depth)
  if (depth === 0) integrateSpring(body, slot, SPRINGS.snap, seconds)
  else integrateSpring(body, between(slot, getSlotPose(depth - 1), pull), SPRINGS.stack, seconds)
  body.zIndex = slot.zIndex
  body.sheenOpacity *= 0.82
  // Shrinking by a factor only creeps towards zero. From 0.5, the light is cut off after 25
  // substeps.
  if (body.sheenOpacity < FAINTEST_SHEEN) body.sheenOpacity = 0
}

/** Along the axis on which it is further away. */
export const distance = (body: CardPose, slot: CardPose) =>
  Math.max(Math.abs(body.x - slot.x), Math.abs(body.y - slot.y))

const within = (value: number, limit: number) => clamp(value, -limit, limit)

const between = (from: CardPose, to: CardPose, share: number): CardPose => ({
  x: lerp(from.x, to.x, share),
  y: lerp(from.y, to.y, share),
  rotZ: lerp(from.rotZ, to.rotZ, share),
  rotY: 0,
  scale: lerp(from.scale, to.scale, share),
  opacity: lerp(from.opacity, to.opacity, share),
})
