import { clamp } from '@/lib/interpolation'
import type { Size } from '@/ui/clip-geometry/clipGeometry'
import { RIBBON } from './inkMarks'

export type LaunchGeometry = ReturnType<typeof launchGeometry>

const { round, max } = Math

/** Space beside the cards for their shadows and their tilt. */
const THEATRE_MARGIN = 12
const HEAD_ASPECT = 352 / 424
const WORD_BAND_HEIGHT = 76
const FOOT_HEIGHT = 90

/** Where everything of the launch deck stands in an area of this size. */
export function launchGeometry({ width, height }: Size) {
  const cardWidth = clamp(width - 4, 280, 396)
  const headWidth = clamp(round(0.225 * cardWidth), 64, 78)
  const deckTop = round(headWidth * HEAD_ASPECT) - 8
  const cardHeight = clamp(height - deckTop - 40, 296, 436)
  const ribbonWidth = clamp(round(0.245 * cardWidth), 72, 86)
  const ribbonHeight = round((ribbonWidth * RIBBON.height) / RIBBON.width)
  return {
    cardWidth,
    cardHeight,
    tier1Height: WORD_BAND_HEIGHT,
    tier2Height: max(146, cardHeight - WORD_BAND_HEIGHT - FOOT_HEIGHT),
    tier3Height: FOOT_HEIGHT,
    deckTop,
    /** How far a card moves up to be out of sight. */
    sweepY: cardHeight + 36,
    // The smaller cards behind show 11 and 21 points below the front one.
    midOffset: round(0.03 * cardHeight + 11),
    backOffset: round(0.06 * cardHeight + 21),
    theatre: { width: cardWidth + 2 * THEATRE_MARGIN, height: cardHeight + 34 },
    stripWidth: round(0.86 * cardWidth),
    headWidth,
    foxRight: THEATRE_MARGIN + max(18, round(0.068 * cardWidth)),
    pawsTop: deckTop - round(0.08 * headWidth),
    ribbonWidth,
    ribbonLeft: THEATRE_MARGIN + max(10, round(0.04 * cardWidth)),
    // Its tip points at the word.
    ribbonTop: max(0, deckTop + 40 - round((ribbonHeight * RIBBON.tipY) / RIBBON.height)),
  }
}
