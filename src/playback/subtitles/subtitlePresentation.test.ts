/*
 * Checks that a tier index out of range is clamped to the nearest tier, and which sizes follow the
 * font scale.
 */
import { expect, it } from 'vitest'
import { japaneseSubtitlePresentation } from './subtitlePresentation'

it.each([
  { tierIndex: 7, large: false, tier: 3, fontSize: 18 },
  { tierIndex: -1, large: false, tier: 0, fontSize: 24 },
  { tierIndex: 4, large: true, tier: 4, fontSize: 18 },
])('takes tier $tier for $tierIndex (large: $large)', ({ tier, fontSize, ...options }) => {
  const layout = japaneseSubtitlePresentation(1, options)
  expect([layout.tierIndex, layout.literal.fontSize]).toEqual([tier, fontSize])
})

it('grows with the font of the system, but not its margins', () => {
  const layout = japaneseSubtitlePresentation(1.5)
  // The font size is 24 × 1.5 = 36. The gap of 7 points becomes 10.5 and is halved to 5.25, while
  // padding and section gap keep their values.
  expect(layout.literal).toMatchObject({ fontSize: 36, lineHeight: 36 })
  expect(layout.literalBox.height).toBe(45)
  expect(layout.chunkGapHalf).toBe(5.25)
  expect([layout.cardPaddingVertical, layout.sectionGap]).toEqual([6, 8])
})
