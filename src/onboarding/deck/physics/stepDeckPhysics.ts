/*
 * Runs the deck's motion, one display frame at a time. A frame is cut into equal substeps, and in
 * each the lifecycle decides whether the cards follow their own phases through moveCard or the
 * shared timetable of a claim. Both paths change the world in place, and the result is found by
 * comparing it with values read before the first substep. Once the deck is ready and near enough
 * to its slots, comeToRest fixes the cards there and the caller hears that no more frames are
 * needed.
 */
import { clamp, clamp01 } from '@/lib/interpolation'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from '../blueprintLayout'
import { depthOf, isClaiming, MOTIONLESS, topBody } from './deckWorld'
import type { DeckCardBody, DeckLifecycle, DeckPhysicsWorld } from './deckWorld'
import { distance, moveCard } from './moveCard'
import { FAINTEST_SHEEN, sweepDealSheen, sweepSheen } from './sheen'
import { getFoldedSlotPose, getSlotPose } from './slotPoses'
import type { CardPose } from './slotPoses'
import { integrateSpring, SPRINGS } from './springs'

export type DeckStepResult = {
  /** The deck needs another frame. */
  isActive: boolean
  topIndexChanged: boolean
  newTopIndex: number
  fanOpened: boolean
  lifecycleChanged: boolean
  lifecycle: DeckLifecycle
}

/** Shorter than any stage of a claim, so that even a stalled frame skips none. */
const LONGEST_FRAME_SEC = 0.05
const SHORTEST_FRAME_SEC = 0.001

/** Advances the world by one display frame, and says what happened in it. */
export function stepDeckPhysics(world: DeckPhysicsWorld, dtSec: number): DeckStepResult {
  // These are read before anything moves, because the result below reports only differences from
  // them.
  const { lifecycle, topIndex, fanSoundFired } = world
  const frameSec = clamp(dtSec, SHORTEST_FRAME_SEC, LONGEST_FRAME_SEC)
  // Rounded up, so that no substep exceeds the limit. With a limit of 5 ms, a frame of 16.7 ms
  // would become four substeps of about 4.2 ms.
  const substeps = Math.ceil(frameSec / LAYOUT.springMaxStepSec)
  for (let done = 0; done < substeps && world.lifecycle !== 'claimed'; done += 1) {
    // Chosen anew for each substep, since the lifecycle can change within a frame.
    const advance = isClaiming(world.lifecycle) ? advanceClaim : advanceDeck
    advance(world, frameSec / substeps)
  }
  return {
    isActive: world.lifecycle === 'ready' ? !comeToRest(world) : world.lifecycle !== 'claimed',
    topIndexChanged: world.topIndex !== topIndex,
    newTopIndex: world.topIndex,
    fanOpened: world.fanSoundFired !== fanSoundFired,
    lifecycleChanged: world.lifecycle !== lifecycle,
    lifecycle: world.lifecycle,
  }
}

function advanceDeck(world: DeckPhysicsWorld, seconds: number): void {
  if (world.lifecycle === 'dealing') world.elapsedDealMs += seconds * 1000
  const top = topBody(world)
  const isInHand = top.phase === 'dragging' || top.phase === 'swing-out'
  // Grows from 0 to 1 with the distance of the held card from the origin, and stays at 1 beyond
  // the reference distance.
  const pull = isInHand ? clamp01(Math.hypot(top.x, top.y) / LAYOUT.dragStackPullRefPx) : 0
  // Asked before the cards move, so a card that ends its deal in this substep makes the deck ready
  // in the next one at the earliest.
  const allDealt = world.bodies.every(({ phase }) => phase !== 'dealing')
  const substep = { world, seconds, pull }
  for (const body of world.bodies) moveCard(body, substep)
  if (allDealt) world.lifecycle = 'ready'

  // The deal's sheen may outlast the deal.
  if (world.lifecycle !== 'ready' || !isDealSheenOn(world)) return
  world.elapsedDealMs += seconds * 1000
  // The top card is looked up again, as it may have changed while the cards moved.
  if (topBody(world).phase === 'stack') sweepDealSheen(topBody(world), world.elapsedDealMs)
}

function advanceClaim(world: DeckPhysicsWorld, seconds: number): void {
  world.elapsedClaimMs += seconds * 1000
  // The stage follows from the clock alone, not from where the cards are.
  world.lifecycle = claimStage(world.elapsedClaimMs)
  for (const body of world.bodies) {
    const depth = depthOf(world, body)
    const folded = getFoldedSlotPose(depth)
    // The order of drawing is no spring channel, so it jumps to its value at once.
    body.zIndex = getSlotPose(depth).zIndex
    if (world.lifecycle === 'claiming-gather') {
      integrateSpring(body, folded, SPRINGS.claimGather, seconds)
    } else if (world.lifecycle === 'claiming-lift') {
      integrateSpring(body, lifted(folded), SPRINGS.claimLift, seconds)
      if (depth === 0) sweepSheen(body, liftProgress(world), LAYOUT.cardGlazeMaxOpacity)
    } else if (world.lifecycle === 'claiming-settle') {
      integrateSpring(body, folded, SPRINGS.claimSettle, seconds)
      body.sheenOpacity = 0
    } else Object.assign(body, folded, MOTIONLESS)
  }
}

function claimStage(elapsedMs: number): DeckLifecycle {
  if (elapsedMs < LAYOUT.claimGatherEndMs) return 'claiming-gather'
  if (elapsedMs < LAYOUT.claimLiftEndMs) return 'claiming-lift'
  return elapsedMs < LAYOUT.claimCompleteMs ? 'claiming-settle' : 'claimed'
}

const lifted = (pose: CardPose): CardPose => ({
  ...pose,
  y: pose.y + LAYOUT.claimLiftY,
  scale: pose.scale * LAYOUT.claimLiftScale,
})

/**
 * Runs from 0 to just under 1 within the lift. If the gather ended at 200 ms and the lift at 500
 * ms, 350 ms would give 0.5.
 */
const liftProgress = ({ elapsedClaimMs }: DeckPhysicsWorld) =>
  (elapsedClaimMs - LAYOUT.claimGatherEndMs) / (LAYOUT.claimLiftEndMs - LAYOUT.claimGatherEndMs)

const isDealSheenOn = ({ elapsedDealMs }: DeckPhysicsWorld) =>
  elapsedDealMs >= LAYOUT.dealSheenStartMs &&
  elapsedDealMs < LAYOUT.dealSheenStartMs + LAYOUT.dealSheenDurationMs

/** A spring never quite arrives, so what is near enough is put in its place. True if all are. */
function comeToRest(world: DeckPhysicsWorld): boolean {
  // A held card or a running sheen keeps the frames coming, even if nothing else moves.
  if (world.draggingCardIndex !== null || isDealSheenOn(world)) return false
  for (const body of world.bodies) {
    const slot = getSlotPose(depthOf(world, body))
    if (!isAtRest(body, slot)) return false
    Object.assign(body, slot, MOTIONLESS)
  }
  return true
}

/**
 * The speeds count too, or a card that passes quickly through its slot would be stopped there.
 */
const isAtRest = (body: DeckCardBody, slot: CardPose) =>
  body.phase === 'stack' &&
  distance(body, slot) <= LAYOUT.springRestPosEps &&
  Math.max(Math.abs(body.vx), Math.abs(body.vy)) <= LAYOUT.springRestVelEps &&
  Math.max(Math.abs(body.rotZ - slot.rotZ), Math.abs(body.rotY)) <= 0.08 &&
  Math.abs(body.scale - slot.scale) <= 0.001 &&
  Math.abs(body.opacity - slot.opacity) <= 0.004 &&
  body.sheenOpacity <= FAINTEST_SHEEN
