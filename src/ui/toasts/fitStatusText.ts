import type { PlainTextLayout, PlainTextMeasurement } from '@/platform/text-measure/contract'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

export type WindowMetrics = { width: number; height: number; scale: number; fontScale: number }

export type FittedStatusText = {
  input: PlainTextLayout
  measurement: PlainTextMeasurement
  density: number
}

type MeasureText = (layout: PlainTextLayout) => PlainTextMeasurement
type SizeTier = { smallest: number; largest: number; lines: number }

const { networkNotice } = nativeVisualTokens
// The native side works in single precision. A pixel more or less decides about a line.
const single = Math.fround

/**
 * The largest size at which a notice is short, and the box that sits closely around it: one line if
 * it can be, at most three, and no last line with a lonely word.
 */
export function fitStatusText(
  text: string,
  window: WindowMetrics,
  measure: MeasureText,
): FittedStatusText {
  const { minWidth, maxWidth } = textWidthBounds(window)
  const layout = (size: number, width: number): PlainTextLayout => {
    const fontSize = single(size * window.scale)
    return {
      text,
      fontFamily: networkNotice.fontFamily,
      fontSize,
      lineHeight: Math.trunc(single(fontSize * networkNotice.lineHeightRatio)),
      minWidth,
      maxWidth,
      width,
      density: window.scale,
    }
  }

  const lineCounts = new Map<number, number>()
  const lineCount = (size: number): number => {
    const known = lineCounts.get(size)
    if (known !== undefined) return known
    const count = measure(layout(size, 0)).lineWidths.length
    lineCounts.set(size, count)
    return count
  }

  const size = largestFittingSize(sizeTiers(window.fontScale), lineCount)
  const fitted = (width: number) => {
    const input = layout(size, width)
    return { input, measurement: measure(input), density: window.scale }
  }

  let result = fitted(0)
  if (result.measurement.lineWidths.length > 1) {
    result = fitted(balancedWidth(result.measurement, { minWidth, maxWidth }, fitted))
  }
  const gap = smallestGap(result.measurement)
  return gap > 0 ? fitted(result.measurement.width - gap) : result
}

function textWidthBounds(window: WindowMetrics): { minWidth: number; maxWidth: number } {
  const pixels = (points: number) => Math.round(single(points * window.scale))
  const padding = pixels(2 * networkNotice.paddingHorizontal)
  const isWide = Math.min(window.width, window.height) > networkNotice.wideScreenThreshold
  const minWidth = isWide
    ? pixels(networkNotice.wideTextMinimum)
    : Math.max(0, pixels(networkNotice.minimum) - padding)
  const box = Math.min(
    pixels(window.width) - pixels(2 * networkNotice.screenInset),
    pixels(networkNotice.maximum),
  )
  return { minWidth, maxWidth: Math.max(minWidth, box - padding) }
}

/** Sizes in points, from the one-line tier down. They follow the learner's own text size. */
export function sizeTiers(fontScale: number): SizeTier[] {
  let largest = Math.trunc(networkNotice.fontSize * fontScale)
  return [1, 2, 3].map((lines) => {
    const tier = {
      smallest: Math.round(0.857354474131783 * largest + 1.38832501234431),
      largest,
      lines,
    }
    largest -= Math.round(1.32113155603272 * Math.log(largest) - 2.72287181827213)
    return tier
  })
}

function largestFittingSize(tiers: SizeTier[], lineCount: (size: number) => number): number {
  for (const { smallest, largest, lines } of tiers) {
    const size = lastWhere(smallest, largest, (candidate) => lineCount(candidate) <= lines)
    if (size !== null) return size
  }
  return tiers.at(-1)!.smallest // too long for three lines: show all of it, small
}

/** Moves most of the way towards the narrowest box that needs no further line. */
function balancedWidth(
  { lineWidths }: PlainTextMeasurement,
  { minWidth, maxWidth }: { minWidth: number; maxWidth: number },
  fitted: (width: number) => FittedStatusText,
): number {
  const slack = lineWidths.reduce((sum, line) => sum + Math.trunc(single(maxWidth - line)), 0)
  const lowest = Math.max(minWidth, maxWidth - Math.trunc(slack / lineWidths.length))
  const narrowest =
    firstWhere(
      lowest,
      maxWidth,
      (width) => fitted(width).measurement.lineWidths.length === lineWidths.length,
    ) ?? maxWidth
  return Math.ceil(
    single(maxWidth - single((maxWidth - narrowest) * networkNotice.widthCompaction)),
  )
}

function smallestGap({ width, lineWidths }: PlainTextMeasurement): number {
  return Math.min(...lineWidths.map((line) => Math.trunc(single(width - line))))
}

/** The last number of the range for which it holds, when it holds for all before it. */
function lastWhere(low: number, high: number, holds: (value: number) => boolean): number | null {
  let found: number | null = null
  while (low <= high) {
    const middle = Math.trunc((low + high) / 2)
    if (holds(middle)) {
      found = middle
      low = middle + 1
    } else high = middle - 1
  }
  return found
}

/** The first number of the range for which it holds, when it holds for all after it. */
function firstWhere(low: number, high: number, holds: (value: number) => boolean): number | null {
  let found: number | null = null
  while (low <= high) {
    const middle = Math.trunc((low + high) / 2)
    if (holds(middle)) {
      found = middle
      high = middle - 1
    } else low = middle + 1
  }
  return found
}
