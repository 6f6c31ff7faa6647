import type { Rectangle, Size } from '@/ui/clip-geometry/clipGeometry'
import { CLIP_MEDIA_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'

type Measured = { scene: Size; landscape: boolean; subtitleTop?: number; lowerInset: number }

/** The rectangles that the layers of a canvas line up with. None before the scene is measured. */
export function canvasFrames({ scene, landscape, subtitleTop, lowerInset }: Measured) {
  const { foregroundTopRatio, foregroundHeightRatio } = CLIP_MEDIA_PRESENTATION
  const aboveSubtitles = Math.max(0, (subtitleTop ?? scene.height) - lowerInset)
  const frame = (top: number, height: number): Rectangle | undefined =>
    scene.width > 0 && scene.height > 0 ? { left: 0, top, width: scene.width, height } : undefined
  const band = landscape
    ? frame(scene.height * foregroundTopRatio, scene.height * foregroundHeightRatio)
    : undefined
  return {
    /** The place of a landscape clip. Undefined for a portrait one. */
    band,
    /** The part of the picture that nothing covers. */
    picture: band ?? frame(0, aboveSubtitles),
    aboveSubtitles,
  }
}
