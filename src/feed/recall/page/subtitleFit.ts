import type { Size } from '@/ui/clip-geometry/clipGeometry'

export const RECALL_SUBTITLE_FIT = {
  maximumScale: 1,
  /** In pixels of the box's larger side: a finer search would change nothing that can be seen. */
  layoutTolerance: 1,
} as const

/** A bisection for the largest scale at which a line fits its box. */
export type SubtitleFit = {
  scale: number
  /** The largest scale that was seen to fit. */
  low: number
  /** The smallest that was seen not to. */
  high: number
  /** Unscaled. */
  measuredHeight: number
  settled: boolean
}

const { maximumScale, layoutTolerance } = RECALL_SUBTITLE_FIT

export const UNMEASURED_FIT: SubtitleFit = {
  scale: maximumScale,
  low: 0,
  high: maximumScale,
  measuredHeight: 0,
  settled: false,
}

type Measurement = { scale: number; height: number }

/** The very same fit when the measurement is an earlier try's, or tells nothing new. */
export function nextSubtitleFit(fit: SubtitleFit, { scale, height }: Measurement, box: Size) {
  if (scale !== fit.scale) return fit
  const fits = height * scale <= box.height
  const low = fits ? scale : fit.low
  const high = fits ? fit.high : scale
  const settled = (high - low) * Math.max(box.width, box.height) <= layoutTolerance
  const next = settled ? low || scale : (low + high) / 2
  if (fit.settled && height === fit.measuredHeight && next === scale) return fit
  return { scale: next, low, high, measuredHeight: height, settled }
}
