/*
 * Checks how a notice text is fitted: the limits of its width, the size chosen for its length, the
 * balance of its lines and the number of measurements. The measuring is replaced by a layout with
 * square characters, which also records each request in `asked`. That list is shared by all tests
 * in the file, so a test that reads it has to empty it first.
 */
import { describe, expect, it } from 'vitest'
import type { PlainTextLayout } from '@/platform/text-measure/contract'
import { layOutPlainText } from '@/platform/text-measure/plainTextLines'
import { fitStatusText, sizeTiers, type WindowMetrics } from './fitStatusText'

const phone: WindowMetrics = { width: 360, height: 800, scale: 3, fontScale: 1 }
const asked: PlainTextLayout[] = []
// Every character is as wide as high, so that lines can be counted by hand.
const measure = (layout: PlainTextLayout) => {
  asked.push(layout)
  return layOutPlainText(layout, (text) => [...text].length * layout.fontSize).box
}
const fit = (length: number, window = phone) => fitStatusText('保'.repeat(length), window, measure)

describe('the box', () => {
  it.each([
    { window: phone, minWidth: 264, maxWidth: 888, why: 'a phone' },
    {
      window: { width: 800, height: 1280, scale: 2, fontScale: 1 },
      minWidth: 280,
      maxWidth: 1056,
      why: 'a tablet',
    },
    {
      window: { width: 130, height: 300, scale: 1, fontScale: 1 },
      minWidth: 88,
      maxWidth: 88,
      why: 'a window narrower than the smallest box',
    },
  ])('is between $minWidth and $maxWidth pixels on $why', ({ window, minWidth, maxWidth }) => {
    // The limits come from the window alone, so the length of 3 plays no part. In the narrow
    // window the maximum is raised to the minimum, hence 88 twice.
    expect(fit(3, window).input).toMatchObject({ minWidth, maxWidth })
  })
})

describe('the size', () => {
  it.each([
    { length: 4, size: 14, lines: 1, why: 'a short text is large' },
    { length: 22, size: 13, lines: 1, why: 'one line is worth a smaller size' },
    { length: 40, size: 13, lines: 2, why: 'two lines fit' },
    { length: 70, size: 12, lines: 3, why: 'three lines fit' },
    { length: 200, size: 12, lines: 9, why: 'nothing is cut off' },
  ])('of $length characters is $size in $lines lines: $why', ({ length, size, lines }) => {
    // The widest box has 888 pixels. At size 14 and scale 3, 22 characters need 924, at size 13
    // only 858, so the smaller size saves a line. At size 12 a line holds 24, so 200 characters
    // take 9.
    const { input, measurement } = fit(length)
    expect([input.fontSize / phone.scale, measurement.lineWidths.length]).toEqual([size, lines])
  })

  it('follows the text size of the device', () => {
    const ranges = (fontScale: number) =>
      sizeTiers(fontScale).map(({ smallest, largest }) => [smallest, largest])
    // At small sizes the step between tiers rounds to 0, so all three are the same.
    expect(ranges(0.85)).toEqual([
      [11, 11],
      [11, 11],
      [11, 11],
    ])
    expect(ranges(1.15)).toEqual([
      [15, 16],
      [14, 15],
      [13, 14],
    ])
    expect(ranges(2)).toEqual([
      [25, 28],
      [24, 26],
      [22, 24],
    ])
  })
})

// Filling the widest box would leave lines of 22 and 2 characters. The width is reduced towards
// the narrowest possible one, then trimmed to the longest line: 16 characters, 624 pixels.
it('sits closely around its text, and leaves no lonely last word', () => {
  // 22 characters fit into the widest box, 12 into the narrowest for two lines: 16 lie between.
  expect(fit(24).measurement).toMatchObject({ width: 16 * 39, lineWidths: [16 * 39, 8 * 39] })
  // Two characters at size 14 take 84 pixels, but trimming stops at the minimum.
  expect(fit(2).measurement.width).toBe(264) // the smallest box
})

it('measures each size once while it searches, since every measuring waits for the platform', () => {
  asked.length = 0
  fit(200)
  // Requests with a width of 0 belong to the search and the first full layout; balancing asks with
  // real widths. Here the list is 39, 36, 36: the second tier reuses the count for 39, and the
  // last 36 is the result.
  const sizes = asked.filter(({ width }) => width === 0).map(({ fontSize }) => fontSize)
  expect(sizes.slice(0, -1)).toEqual([...new Set(sizes)]) // the last one is the result itself
})
