import {
  landscapeForegroundFrame,
  type Rectangle,
  type Size,
} from '@/ui/clip-geometry/clipGeometry'

type Measured = { scene: Size; landscape: boolean; subtitleTop?: number; lowerInset: number }

/** The rectangles that the layers of a canvas line up with. None before the scene is measured. */
export function canvasFrames({ scene, landscape, subtitleTop, lowerInset }: Measured) {
  const aboveSubtitles = Math.max(0, (subtitleTop ?? scene.height) - lowerInset)
  const isMeasured = scene.width > 0 && scene.height > 0
  const band: Rectangle | undefined =
    isMeasured && landscape ? landscapeForegroundFrame(scene) : undefined
  const whole = isMeasured
    ? { left: 0, top: 0, width: scene.width, height: aboveSubtitles }
    : undefined
  return {
    /** The place of a landscape clip. Undefined for a portrait one. */
    band,
    /** The part of the picture that nothing covers. */
    picture: band ?? whole,
    aboveSubtitles,
  }
}
