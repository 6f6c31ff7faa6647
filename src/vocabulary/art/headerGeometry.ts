import { clamp01 } from '@/lib/interpolation'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { CARD } from './handPath'

const art = nativeVisualTokens.vocabularyArtwork
const CREEK_ASPECT = 477 / 824
const WATER_LEVEL = 0.73
export const FOX_ASPECT = 0.75

type Room = { windowWidth: number; topInset: number; measuredHeight: number }

/** Lays the landscape so that its ground is where the fox's cards stand, in a header of any shape. */
export function headerGeometry({ windowWidth, topInset, measuredHeight }: Room) {
  const foxWidth = Math.min(
    art.maximumWidth,
    Math.max(art.minimumWidth, windowWidth * art.widthRatio),
  )
  const headerHeight = Math.max(measuredHeight, topInset + art.minimumHeader)
  const ground = headerHeight - art.sceneBottom - (FOX_ASPECT - CARD.bottom) * foxWidth
  const height = Math.max(windowWidth * CREEK_ASPECT, ground / art.groundAnchor)
  const top = Math.min(0, ground - art.groundAnchor * height)
  const offsetOf = (y: number) => clamp01((y - top) / height)
  return {
    foxWidth,
    landscape: { top, height },
    glintTop: top + WATER_LEVEL * height,
    /** How much of the page's colour covers the landscape, from its top (0) to its bottom (1). */
    veil: [
      { offset: 0, opacity: 1 - art.skyEdgeOpacity },
      { offset: offsetOf(topInset + art.skyFade), opacity: 0 },
      { offset: offsetOf(headerHeight - art.groundFade), opacity: 0 },
      { offset: offsetOf(headerHeight), opacity: 1 },
      { offset: 1, opacity: 1 },
    ],
  }
}
