/*
 * Checks the pure size and position functions for clips, the cutting timeline, lesson pages and
 * the word header, with plain numbers and nothing rendered. The expected values follow from the
 * presentation constants, so a changed constant shows up here as a failed row. Most inputs sit on
 * a limit or just beside it.
 */
import { describe, expect, it } from 'vitest'
import {
  clipSourceRect,
  clipViewportGeometry,
  feedScreenTier,
  playbackEdgeBoost,
  playbackTickStep,
  playbackWavePath,
} from './clipGeometry'
import { courseReadingGeometry, courseVideoHeightRatio } from './coursePresentation'
import { resolveTargetHeaderFit } from './targetHeaderFit'

// Compact is tested first and includes 700, so a wide window can still be compact. A height of 0
// is left out of compact and falls through to standard.
it.each([
  [412, 700, 'compact'],
  [412, 900, 'large'],
  [411, 950, 'standard'],
  [400, 0, 'standard'],
])('sorts a window of %i x %i as %s', (width, height, tier) => {
  expect(feedScreenTier(width, height)).toBe(tier)
})

// At the default 50 pixels per second a step of 0.5 gives exactly 25, which is not above the
// minimum, so 1 is chosen; at 51 it gives 25.5 and passes. At 0.01 no step is wide enough and 900
// is the fallback.
it('keeps ticks apart that could not be told from each other', () => {
  expect([playbackTickStep(), playbackTickStep(51), playbackTickStep(0.01)]).toEqual([1, 0.5, 900])
})

it('scrolls faster towards the edge', () => {
  expect([75, 37.5, 0, -20].map(playbackEdgeBoost)).toEqual([1, 3, 5, 5])
})

// With height 26 the baseline is 22 and the peak 2 scales to 22, so sample 1 stands at 11. Silence
// keeps a height of 0.5, hence 21.50.
it.each([
  [[0, 2, 1], 26, 'M0.00 21.50L1.50 0.00L3.00 11.00L3.00 22.00L1.50 22.00L0.00 22.00Z'],
  [[0], 26, 'M0.00 21.50L0.00 22.00Z'],
  [[], 26, ''],
  [[1], 0, ''],
])('draws the waveform %j at height %i', (samples, height, path) => {
  expect(playbackWavePath(samples, 50, height)).toBe(path)
})

// The landscape band of 300 is half of its surface, so the surface is 600 high and starts at 100 -
// 600 × 0.2 = -20.
describe('clipViewportGeometry', () => {
  const canvas = { width: 390, height: 800 }
  it.each([
    ['a landscape band', { top: 100, height: 300 }, true, [0, 100, 390, 300], [0, -20, 390, 600]],
    [
      'a band below the canvas',
      { top: 900, height: 300 },
      true,
      [0, 800, 390, 0],
      [0, 800, 390, 0],
    ],
    [
      'a portrait clip',
      { top: 50, height: 400 },
      false,
      [97.5, 50, 195, 400],
      [97.5, 50, 195, 400],
    ],
  ] as const)('places %s', (_, viewport, landscape, foreground, surface) => {
    const placed = clipViewportGeometry(canvas, viewport, landscape)
    const numbers = ({ left, top, width, height }: typeof placed.surface) => [
      left,
      top,
      width,
      height,
    ]
    expect(numbers(placed.foreground)).toEqual(foreground)
    expect(numbers(placed.surface)).toEqual(surface)
  })
})

// Only the upper 50 of the source counts, so it is scaled by 100 / 50 = 2 and the cropped half
// hangs below the viewport.
it('covers the viewport with the part of the picture above the crop', () => {
  const placed = clipSourceRect({ width: 100, height: 100 }, { width: 200, height: 100 }, 0.5)
  expect(placed).toEqual({ left: -150, top: 0, width: 400, height: 200 })
})

describe('resolveTargetHeaderFit', () => {
  const measures = {
    headline: '食べた',
    baseForm: '食べる',
    meaning: 'to eat',
    availableWidth: 350,
    heroFontSize: 40,
    compactHeroFontSize: 32,
    badgeFontSize: 12,
    chromeWidth: 40,
  }
  // A stem needs three characters: ダウンロード has six, 勉強 only two.
  it.each([
    ['fits', {}, { badgeLabel: '食べる', heroCompact: false, heroExtraCompact: false }],
    [
      'says what the headline says',
      { headline: ' 食べる ' },
      { badgeLabel: null, heroCompact: false },
    ],
    [
      'is too long, but a する verb',
      { headline: 'ダウンロードして', baseForm: 'ダウンロードする', availableWidth: 200 },
      { badgeLabel: '〜する', heroCompact: true, heroExtraCompact: true },
    ],
    [
      'is too long, with a stem too short to be told',
      { headline: '勉強しなければならなかった', baseForm: '勉強する', availableWidth: 200 },
      { badgeLabel: null, heroCompact: true, heroExtraCompact: true },
    ],
  ])('when the dictionary form %s', (_, change, fit) => {
    const result = resolveTargetHeaderFit({ ...measures, ...change })
    expect(result).toMatchObject({ ...fit, showBaseBadge: fit.badgeLabel !== null })
  })
})

// The shorter side is rounded down to a multiple of 30 and divided by 300, so 320 still gives
// scale 1. The paragraph spacing stays 4 at any scale.
it('gives lessons more room on larger windows', () => {
  expect([courseVideoHeightRatio(390, 810), courseVideoHeightRatio(390, 809)]).toEqual([0.32, 0.3])
  expect([
    courseReadingGeometry(320, 640).side,
    courseReadingGeometry(390, 844).side,
    courseReadingGeometry(1080, 2000).side,
  ]).toEqual([16, 16 * 1.3, 16 * 3.6])
  expect(courseReadingGeometry(1080, 2000).paragraphVertical).toBe(4)
})
