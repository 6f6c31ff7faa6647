import { clamp01, lerp } from '@/lib/interpolation'
import type { LaunchGeometry } from './launchGeometry'
import type { Axis, DeckPlace, Direction } from './launchPosition'
import { LAUNCH_SHOWCASE, wrapVoice, wrapWord } from './showcase'
import type { LaunchShowcaseEntry } from './showcase'

export type DeckDrag = { axis: Axis; dx: number; dy: number }
export type DeckTransition = {
  from: DeckPlace
  to: DeckPlace
  axis: Axis
  dir: Direction
  progress: number
}
export type DeckMotion = { drag: DeckDrag | null; transition: DeckTransition | null }

/** The voices on a card. While they change, a second one slides in beside the first. */
export type CardVoices = {
  activeScene: number
  secondaryScene: number | null
  primaryClipTx: number
  secondaryClipTx: number
  indicatorScene: number
}

type CardPose = {
  ty: number
  rotDeg: number
  cardScale: number
  cardOpacity: number
  zIndex: number
}

export type LaunchDeckSlot = CardVoices &
  CardPose & {
    /** A card's clip starts again when this changes. */
    key: string
    entry: LaunchShowcaseEntry
    isFront: boolean
  }

const SCALES = [1, 0.94, 0.88]
const front = { isFront: true }

/** The cards as they stand now, from back to front. */
export function launchDeckSlots(
  place: DeckPlace,
  motion: DeckMotion,
  geometry: LaunchGeometry,
): LaunchDeckSlot[] {
  const { drag, transition } = motion
  if (drag?.axis === 'vertical') return dragged(place, drag.dy, geometry)
  if (transition?.axis === 'vertical') return shuffled(transition, geometry)
  const sliding = slidingVoices(place, motion, geometry.cardWidth)
  return [
    slot('rest-back', place, 2, { ...atDepth(2, geometry), zIndex: 10 }),
    slot('rest-mid', place, 1, { ...atDepth(1, geometry), zIndex: 20 }),
    slot('rest-front', place, 0, { ...front, ...sliding }),
  ]
}

/** From 0 to 1: how far a card is lifted off the deck. */
export function deckLift({ drag, transition }: DeckMotion, { sweepY }: LaunchGeometry): number {
  if (drag?.axis === 'vertical') return clamp01(Math.abs(drag.dy) / (0.55 * sweepY))
  return transition?.axis === 'vertical' ? Math.sin(Math.PI * transition.progress) : 0
}

function dragged(place: DeckPlace, dy: number, geometry: LaunchGeometry): LaunchDeckSlot[] {
  const share = clamp01(Math.abs(dy) / geometry.sweepY)
  if (dy <= 0) {
    return [
      slot('deck-back', place, 2, { ...atDepth(2 - share, geometry), zIndex: 10 }),
      slot('deck-next', place, 1, { ...atDepth(1 - share, geometry), zIndex: 20 }),
      slot('deck-front', place, 0, { ...front, ty: dy, rotDeg: -4.5 * share }),
    ]
  }
  return [
    slot('deck-next', place, 1, { ...atDepth(1 + share, geometry), zIndex: 10 }),
    slot('deck-curr', place, 0, { ...front, ...atDepth(share, geometry), zIndex: 20 }),
    slot('deck-prev', place, -1, { ty: dy - geometry.sweepY, rotDeg: -3.5 * (1 - share) }),
  ]
}

function shuffled({ from, to, dir, progress }: DeckTransition, geometry: LaunchGeometry) {
  const left = 1 - progress
  if (dir === 1) {
    return [
      slot('shuffle-fresh', to, 2, { ...atDepth(2, geometry), cardOpacity: progress, zIndex: 5 }),
      slot('shuffle-mid', to, 1, { ...atDepth(1 + left, geometry), zIndex: 10 }),
      slot('shuffle-in', to, 0, { ...front, ...atDepth(left, geometry), zIndex: 20 }),
      slot('shuffle-out', from, 0, {
        ty: -progress * geometry.sweepY,
        rotDeg: -4.5 * progress,
        cardOpacity: clamp01(left / 0.28),
      }),
    ]
  }
  return [
    slot('shuffle-lower', from, 1, { ...atDepth(1 + progress, geometry), zIndex: 10 }),
    slot('shuffle-tuck', from, 0, { ...atDepth(progress, geometry), zIndex: 20 }),
    slot('shuffle-backin', to, 0, {
      ...front,
      ty: -left * geometry.sweepY,
      rotDeg: -4 * left,
      cardOpacity: clamp01(progress / 0.22),
    }),
  ]
}

function slidingVoices(
  { sceneIndex }: DeckPlace,
  { drag, transition }: DeckMotion,
  cardWidth: number,
): CardVoices | undefined {
  if (drag) {
    const dir = drag.dx <= 0 ? 1 : -1
    const coming = wrapVoice(sceneIndex + dir)
    return {
      activeScene: sceneIndex,
      secondaryScene: coming,
      primaryClipTx: drag.dx,
      secondaryClipTx: drag.dx + dir * cardWidth,
      indicatorScene: Math.abs(drag.dx) > 0.45 * cardWidth ? coming : sceneIndex,
    }
  }
  if (!transition) return undefined
  const { from, to, dir, progress } = transition
  return {
    activeScene: from.sceneIndex,
    secondaryScene: to.sceneIndex,
    primaryClipTx: -dir * progress * cardWidth,
    secondaryClipTx: dir * (1 - progress) * cardWidth,
    indicatorScene: (progress > 0.35 ? to : from).sceneIndex,
  }
}

/** The card `ahead` words after a place. It stands in front and still, unless `looks` says otherwise. */
function slot(
  name: string,
  { wordIndex, sceneIndex }: DeckPlace,
  ahead: number,
  looks: Partial<LaunchDeckSlot>,
): LaunchDeckSlot {
  const voice = ahead === 0 ? sceneIndex : 0
  return {
    key: `${name}-${wordIndex}`,
    entry: LAUNCH_SHOWCASE[wrapWord(wordIndex + ahead)]!,
    activeScene: voice,
    indicatorScene: voice,
    secondaryScene: null,
    primaryClipTx: 0,
    secondaryClipTx: 0,
    ty: 0,
    rotDeg: 0,
    cardScale: 1,
    cardOpacity: 1,
    zIndex: 30,
    isFront: false,
    ...looks,
  }
}

/** 0 is the front of the deck and 2 its back. A card may be on its way between them. */
function atDepth(depth: number, { midOffset, backOffset }: LaunchGeometry) {
  const nearer = depth > 1 ? 1 : 0
  const along = (stops: number[]) => lerp(stops[nearer]!, stops[nearer + 1]!, depth - nearer)
  return { ty: along([0, midOffset, backOffset]), cardScale: along(SCALES) }
}
