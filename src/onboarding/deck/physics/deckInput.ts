// What the learner does to the deck. An input that is refused leaves the world as it was.
import { clamp } from '@/lib/interpolation'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from '../blueprintLayout'
import { depthOf, topBody } from './deckWorld'
import type { DeckCardBody, DeckPhysicsWorld } from './deckWorld'
import { getSlotPose, Z_IN_HAND } from './slotPoses'

/** Offsets since the finger came down, and its speeds for a second. */
export type CardRelease = { dx: number; dy: number; vx: number; vy: number; durationMs: number }

/** From this speed on, the way the finger moves counts for more than where it is. */
const DECIDING_VX = 220
const JUMP_AWAY = { vx: -380, vy: -60 }

/** `pivot` is where the card is held: -1 at its top edge, 1 at its bottom edge. */
export function beginCardDrag(world: DeckPhysicsWorld, pivot: number): boolean {
  if (!canTakeTop(world)) return false
  const body = topBody(world)
  body.phase = 'dragging'
  body.zIndex = Z_IN_HAND
  world.draggingCardIndex = world.topIndex
  world.dragTargetX = body.x
  world.dragTargetY = body.y
  world.dragPointerVx = 0
  world.dragPivotWeight = clamp(0.85 - 0.3 * pivot, 0.55, 1.15)
  return true
}

export function updateCardDrag(
  world: DeckPhysicsWorld,
  { dx, dy, vx }: Pick<CardRelease, 'dx' | 'dy' | 'vx'>,
): void {
  if (world.draggingCardIndex === null) return
  const lift = Math.min(LAYOUT.dragArcLiftMaxPx, Math.abs(dx) * LAYOUT.dragArcLiftFactor)
  world.dragTargetX = dx
  world.dragTargetY = dy * LAYOUT.dragVerticalDamp - lift
  world.dragPointerVx = vx
}

export function releaseCardDrag(
  world: DeckPhysicsWorld,
  { dx, dy, vx, vy, durationMs }: CardRelease,
): 'none' | 'flick' | 'snap' {
  if (world.draggingCardIndex === null) return 'none'
  const body = world.bodies[world.draggingCardIndex]!
  world.draggingCardIndex = null

  const stayed = Math.max(Math.abs(dx), Math.abs(dy)) < LAYOUT.tapMaxMovePx
  if (stayed && durationMs <= LAYOUT.tapMaxDurationMs) {
    flip(body, -1)
    return 'flick'
  }
  if (Math.abs(dx) < LAYOUT.dragFlingDistancePx && Math.abs(vx) < LAYOUT.dragFlingVelocityPxS) {
    body.phase = 'stack'
    body.vx = clamp(0.45 * vx, -600, 600)
    body.vy = clamp(0.35 * vy, -400, 400)
    return 'snap'
  }
  const side = (Math.abs(vx) >= DECIDING_VX ? vx : dx) < 0 ? -1 : 1
  swingOut(body, side)
  body.vx = side * Math.max(LAYOUT.minFlingVelocityPxS, side * vx)
  body.vy = clamp(0.25 * vy, -240, 140)
  return 'flick'
}

/** Throws the top card as a tap would. */
export function triggerProgrammaticFlip(world: DeckPhysicsWorld, direction: -1 | 1 = -1): boolean {
  if (!canTakeTop(world)) return false
  world.draggingCardIndex = null
  flip(topBody(world), direction)
  return true
}

export function jumpToCardIndex(world: DeckPhysicsWorld, index: number): boolean {
  const target = ((index % world.cardCount) + world.cardCount) % world.cardCount
  if (world.lifecycle !== 'ready' || target === world.topIndex) return false
  world.draggingCardIndex = null
  const leaving = topBody(world)
  leaving.phase = 'tuck-back'
  leaving.zIndex = LAYOUT.zTuckBehind
  Object.assign(leaving, JUMP_AWAY)
  world.topIndex = target
  for (const body of world.bodies) if (body.phase !== 'tuck-back') body.phase = 'stack'
  return true
}

/** A claim may cut the deal short. */
export function triggerClaimDeck(world: DeckPhysicsWorld): boolean {
  if (world.lifecycle !== 'ready' && world.lifecycle !== 'dealing') return false
  world.draggingCardIndex = null
  world.lifecycle = 'claiming-gather'
  world.elapsedClaimMs = 0
  for (const body of world.bodies) {
    body.phase = 'claiming'
    body.zIndex = getSlotPose(depthOf(world, body)).zIndex
    body.sheenOpacity = 0
  }
  return true
}

const canTakeTop = (world: DeckPhysicsWorld) =>
  world.lifecycle === 'ready' && topBody(world).phase !== 'swing-out'

function flip(body: DeckCardBody, side: -1 | 1): void {
  swingOut(body, side)
  body.vx = side * Math.abs(LAYOUT.tapInitialVx)
  body.vy = LAYOUT.tapInitialVy
  body.vRotZ = side * Math.abs(LAYOUT.tapInitialVRotZ)
}

function swingOut(body: DeckCardBody, side: -1 | 1): void {
  body.phase = 'swing-out'
  body.swingDir = side
  body.zIndex = Z_IN_HAND
}
