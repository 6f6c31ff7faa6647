import { COMPLETION_MASCOT_STAGE as STAGE } from './mascotStageLayout'
import type { MascotMood } from './mascotStageLayout'

/** Placed from the stage's lower edge, and sideways from its middle. */
export type MascotShadow = { width: number; height: number; bottom: number; offset: number }

export function mascotStageSizes(mood: MascotMood, size: number) {
  const artwork = Math.round(size * STAGE.artworkScaleRatio)
  const shadow = (geometry: (typeof STAGE.shadowGeometry)['milestone']): MascotShadow => ({
    width: Math.round(artwork * geometry.widthRatio),
    height: Math.round(artwork * geometry.heightRatio),
    bottom: Math.round((size - artwork) / 2 + artwork * geometry.bottomRatio),
    offset: Math.round((geometry.cxRatio - 0.5) * artwork),
  })
  return {
    artwork,
    /** From the middle of the artwork down to the ground. */
    anchorOffset: artwork * (STAGE.groundAnchorRatio[mood] - 0.5),
    aura: Math.round(size * STAGE.auraSizeRatio),
    ring: Math.round(size * STAGE.ringSizeRatio),
    groundShadow: shadow(STAGE.shadowGeometry[mood]),
    cardShadow: mood === 'curious' ? shadow(STAGE.curiousCardShadow) : null,
  }
}
