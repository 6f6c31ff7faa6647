import {
  CLIP_MEDIA_PRESENTATION,
  CLIP_RAIL_PRESENTATION,
  PLAYBACK_WINDOW_PRESENTATION,
} from './clipPresentation'

export type Size = { width: number; height: number }
export type Rectangle = Size & { left: number; top: number }
export type FeedScreenTier = 'compact' | 'standard' | 'large'

export function feedScreenTier(windowWidth: number, windowHeight: number): FeedScreenTier {
  const { compactScreenHeight, largeScreenMinWidth, largeScreenMinHeight } = CLIP_RAIL_PRESENTATION
  if (windowHeight > 0 && windowHeight <= compactScreenHeight) return 'compact'
  const large = windowWidth >= largeScreenMinWidth && windowHeight >= largeScreenMinHeight
  return large ? 'large' : 'standard'
}

/** Seconds between two ticks of the ruler, as close as they can be read. */
export function playbackTickStep(
  pixelsPerSecond: number = PLAYBACK_WINDOW_PRESENTATION.pxPerSecond,
): number {
  const { tickSteps, rulerMinSpacing } = PLAYBACK_WINDOW_PRESENTATION
  return tickSteps.find((step) => step * pixelsPerSecond > rulerMinSpacing) ?? 900
}

/** How many times faster the timeline scrolls, the closer the finger is to the edge. */
export function playbackEdgeBoost(distance: number): number {
  const { edgeZone } = PLAYBACK_WINDOW_PRESENTATION
  if (distance >= edgeZone) return 1
  return 1 + ((edgeZone - Math.max(0, distance)) / edgeZone) * 4
}

/** The waveform as an SVG path, closed along its baseline. */
export function playbackWavePath(
  samples: readonly number[],
  pixelsPerSecond: number,
  height: number,
): string {
  if (samples.length === 0 || height <= 0) return ''
  const { waveBaseline, waveHeight, waveMin, wavePointMs } = PLAYBACK_WINDOW_PRESENTATION
  const baseline = height - waveBaseline
  const peak = samples.reduce((loudest, sample) => Math.max(loudest, sample), 0)
  const scale = peak > 0 ? waveHeight / peak : 0
  const x = (index: number) => ((index * wavePointMs) / 1000) * pixelsPerSecond
  const point = (left: number, top: number) => `${left.toFixed(2)} ${top.toFixed(2)}`
  const wave = samples.map((sample, index) =>
    point(x(index), baseline - Math.max(sample * scale, waveMin)),
  )
  const back = samples.map((_, index) => point(x(samples.length - 1 - index), baseline))
  return `M${[...wave, ...back].join('L')}Z`
}

/**
 * Places the native clip surface over a viewport. The surface draws a landscape picture into a band
 * of its own height, so it has to be larger than the viewport for the band to fill it.
 */
export function clipViewportGeometry(
  canvas: Size,
  viewport: { top: number; height: number },
  landscape: boolean,
): { foreground: Rectangle; surface: Rectangle } {
  const top = Math.min(canvas.height, Math.max(0, viewport.top))
  const height = Math.max(0, Math.min(viewport.height, canvas.height - top))
  if (landscape) {
    const { foregroundHeightRatio, foregroundTopRatio } = CLIP_MEDIA_PRESENTATION
    const surfaceHeight = height / foregroundHeightRatio
    return {
      foreground: { left: 0, top, width: canvas.width, height },
      surface: {
        left: 0,
        top: top - surfaceHeight * foregroundTopRatio,
        width: canvas.width,
        height: surfaceHeight,
      },
    }
  }
  const scale = canvas.height === 0 ? 1 : Math.min(1, height / canvas.height)
  const width = canvas.width * scale
  const foreground = {
    left: (canvas.width - width) / 2,
    top,
    width,
    height: canvas.height * scale,
  }
  return { foreground, surface: foreground }
}

export function landscapeForegroundBottom(canvas: Size): number {
  const { foregroundTopRatio, foregroundHeightRatio } = CLIP_MEDIA_PRESENTATION
  return canvas.height * (foregroundTopRatio + foregroundHeightRatio)
}

export function landscapeForegroundFrame(canvas: Size) {
  const { foregroundTopRatio, foregroundHeightRatio } = CLIP_MEDIA_PRESENTATION
  return {
    position: 'absolute',
    top: canvas.height * foregroundTopRatio,
    left: 0,
    width: canvas.width,
    height: canvas.height * foregroundHeightRatio,
    overflow: 'hidden',
  } as const
}

/** Where the whole source picture lies when its part above the crop covers the viewport. */
export function clipSourceRect(viewport: Size, source: Size, bottomCropRatio: number): Rectangle {
  const visibleHeight = source.height * (1 - bottomCropRatio)
  const scale = Math.max(viewport.width / source.width, viewport.height / visibleHeight)
  return {
    left: (viewport.width - source.width * scale) / 2,
    top: (viewport.height - visibleHeight * scale) / 2,
    width: source.width * scale,
    height: source.height * scale,
  }
}
