/*
 * Places a band of light on a card and sets its strength, from the progress of a timed sweep or
 * from the card's tilt. Both values are overwritten on each call, so nothing adds up.
 */
import { clamp, clamp01, lerp } from '@/lib/interpolation'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from '../blueprintLayout'
import type { DeckCardBody } from './deckWorld'

const { cardGlazeWidth, cardGlazeMaxOpacity, cardWidth } = LAYOUT

/** Anything fainter counts as gone. */
export const FAINTEST_SHEEN = 0.004

/** Carries the light across the card, brightest half-way. */
export function sweepSheen(body: DeckCardBody, progress: number, brightest: number): void {
  // Beyond either end the band stays outside the card, with practically no opacity.
  const share = clamp01(progress)
  body.sheenOffsetX = lerp(-cardGlazeWidth, cardWidth + cardGlazeWidth, share)
  body.sheenOpacity = Math.sin(Math.PI * share) * brightest
}

export function sweepDealSheen(body: DeckCardBody, elapsedDealMs: number): void {
  const progress = (elapsedDealMs - LAYOUT.dealSheenStartMs) / LAYOUT.dealSheenDurationMs
  sweepSheen(body, progress, LAYOUT.dealSheenMaxOpacity)
}

/** A tilted card catches the light. */
export function catchGlare(body: DeckCardBody): void {
  // At half the greatest tilt, the band is three quarters along its path at half strength.
  const tilt = clamp(body.rotY / LAYOUT.dragTiltYMaxDeg, -1, 1)
  body.sheenOffsetX = lerp(-cardGlazeWidth, cardWidth, (tilt + 1) / 2)
  body.sheenOpacity = Math.abs(tilt) * cardGlazeMaxOpacity
}
