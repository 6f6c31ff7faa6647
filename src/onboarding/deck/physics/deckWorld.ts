/*
 * Defines the state that the inputs and the movement share, and builds it for a given starting
 * mode. The lifecycle describes the whole deck, a phase a single card. Depth is not stored but
 * worked out from topIndex, so changing that one number gives every card a new slot to head for.
 */
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from '../blueprintLayout'
import { getDepthForCard, getFoldedSlotPose, getSlotPose } from './slotPoses'
import type { CardPose } from './slotPoses'

export type DeckLifecycle =
  'dealing' | 'ready' | 'claiming-gather' | 'claiming-lift' | 'claiming-settle' | 'claimed'

export type DeckCardBody = CardPose & {
  /**
   * The card's fixed place in `bodies`, which does not change when the deck turns.
   */
  idIndex: number
  phase: 'dealing' | 'stack' | 'dragging' | 'swing-out' | 'tuck-back' | 'claiming'
  swingDir: -1 | 1
  vx: number
  vy: number
  vRotZ: number
  vRotY: number
  vScale: number
  vOpacity: number
  zIndex: number
  /** A band of light that crosses the card. */
  sheenOffsetX: number
  sheenOpacity: number
}

/** Changed in place, on every frame. Starting over takes a new world. */
export type DeckPhysicsWorld = {
  cardCount: number
  topIndex: number
  lifecycle: DeckLifecycle
  elapsedDealMs: number
  fanSoundFired: boolean
  elapsedClaimMs: number
  /**
   * Null while no card is held, and drag updates and releases are then ignored.
   */
  draggingCardIndex: number | null
  dragTargetX: number
  dragTargetY: number
  dragPointerVx: number
  /** How much a sideways drag turns the card: most when it is held at its top. */
  dragPivotWeight: number
  bodies: DeckCardBody[]
}

export type DeckWorldMode = 'deal' | 'settled' | 'claimed'

/**
 * Spread into a new body after its pose, so a card starts at rest and without light.
 */
export const MOTIONLESS = {
  vx: 0,
  vy: 0,
  vRotZ: 0,
  vRotY: 0,
  vScale: 0,
  vOpacity: 0,
  sheenOpacity: 0,
}

const FIRST_LIFECYCLE = { deal: 'dealing', settled: 'ready', claimed: 'claimed' } as const

export function createDeckPhysicsWorld(
  cardCount: number,
  topIndex: number,
  mode: DeckWorldMode,
): DeckPhysicsWorld {
  return {
    cardCount,
    topIndex,
    lifecycle: FIRST_LIFECYCLE[mode],
    elapsedDealMs: 0,
    fanSoundFired: mode !== 'deal',
    elapsedClaimMs: mode === 'claimed' ? LAYOUT.claimCompleteMs : 0,
    draggingCardIndex: null,
    dragTargetX: 0,
    dragTargetY: 0,
    dragPointerVx: 0,
    dragPivotWeight: 1,
    bodies: Array.from({ length: cardCount }, (_, idIndex) => {
      // With five cards and card 3 on top, card 1 lies at depth (1 − 3 + 5) % 5 = 3.
      const depth = getDepthForCard(idIndex, topIndex, cardCount)
      return {
        idIndex,
        ...firstPose(depth, mode),
        ...MOTIONLESS,
        swingDir: -1,
        zIndex: getSlotPose(depth).zIndex,
        sheenOffsetX: -LAYOUT.cardGlazeWidth,
      }
    }),
  }
}

/**
 * Relies on the names: a new claim stage has to begin with "claiming", and "claimed" does not
 * match.
 */
export const isClaiming = (lifecycle: DeckLifecycle) => lifecycle.startsWith('claiming')

export const topBody = (world: DeckPhysicsWorld) => world.bodies[world.topIndex]!

export const depthOf = (world: DeckPhysicsWorld, body: DeckCardBody) =>
  getDepthForCard(body.idIndex, world.topIndex, world.cardCount)

function firstPose(depth: number, mode: DeckWorldMode): CardPose & Pick<DeckCardBody, 'phase'> {
  if (mode === 'settled') return { ...getSlotPose(depth), phase: 'stack' }
  const folded = getFoldedSlotPose(depth)
  if (mode === 'claimed') return { ...folded, phase: 'claiming' }
  // A dealt card starts from its folded pose, offset by the deal's start distance. The scales are
  // multiplied, so the deeper cards keep their proportion to the top one.
  return {
    ...folded,
    phase: 'dealing',
    y: LAYOUT.dealStartOffsetY + folded.y,
    scale: LAYOUT.dealStartScale * folded.scale,
    opacity: LAYOUT.dealStartOpacity,
  }
}
