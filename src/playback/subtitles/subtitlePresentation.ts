/*
 * Turns a font scale and a tier into the styles and measures of a subtitle line. The tier comes
 * from one of two token tables and is clamped to it; text sizes, row heights and the gaps between
 * chunks and rows are then multiplied by the scale, while paddings, radii and outsets stay fixed.
 * The result holds plain style objects and numbers, and its inferred type is the layout type used
 * elsewhere.
 */
import type { TextStyle, ViewStyle } from 'react-native'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

/** Sizes and gaps of a subtitle line, already scaled to the font size of the system. */
export type JapaneseSubtitleLayout = ReturnType<typeof japaneseSubtitlePresentation>

const { subtitle, typography } = nativeVisualTokens
const { targetAccentHeight, targetAccentRadius, selectionRadius, selectionBorderWidth } = subtitle

/**
 * How far a mark reaches beyond its word on the left and right. It is also returned as a number,
 * so both uses stay equal.
 */
const SELECTION_OUTSET = 3

export const SUBTITLE_TIER_COUNT = subtitle.tiers.length

/**
 * The number of tiers to try for a size: valid indexes run from 0 to one less. Pass the same
 * `large` as to the presentation, since the two tables may differ in length.
 */
export function subtitleTierCount(large = false): number {
  return large ? subtitle.largeTiers.length : SUBTITLE_TIER_COUNT
}

/** Tier 0 is the largest; a line that doesn't fit takes the next one. */
export function japaneseSubtitlePresentation(
  fontScale: number,
  {
    singleLine = false,
    tierIndex = 0,
    large = false,
  }: { singleLine?: boolean; tierIndex?: number; large?: boolean } = {},
) {
  const tiers = large ? subtitle.largeTiers : subtitle.tiers
  // An index past the end gives the last tier and a negative one the first: with four tiers, 7
  // becomes 3 and -1 becomes 0. It has to be a whole number, as a fraction would find no tier.
  const index = Math.min(tiers.length - 1, Math.max(0, tierIndex))
  const tier = tiers[index]!
  const scaled = (points: number) => points * fontScale

  // `as const` keeps 'center' a literal type; widened to string, it would fail the `satisfies
  // TextStyle` checks below.
  const text = {
    fontFamily: typography.japaneseSubtitle,
    letterSpacing: 0,
    includeFontPadding: false,
    textAlign: 'center',
    flexShrink: 0,
  } as const
  // The line height equals the font size, so the text adds no leading of its own; `literalBox`
  // sets the room around it.
  const literal = { ...text, fontSize: scaled(tier.fontSize), lineHeight: scaled(tier.fontSize) }
  // Shared by the annotation's line height and its box, so that a reading fills its row exactly.
  const rubyHeight = scaled(tier.rubyHeight)

  // The tier index returned is the clamped one, not the one asked for. The bottom padding of 2
  // appears both in `word` and as `wordBottomPadding`; keep the two equal. `chunkGapHalf` is half
  // a gap because a gap is flagged on both words beside it.
  return {
    tierIndex: index,
    literal: { ...literal, fontWeight: '600' } satisfies TextStyle,
    literalTarget: { ...literal, fontWeight: '700' } satisfies TextStyle,
    literalFunctor: { ...literal, fontWeight: '400' } satisfies TextStyle,
    annotation: {
      ...text,
      fontSize: scaled(tier.rubySize),
      lineHeight: rubyHeight,
      fontWeight: '400',
    } satisfies TextStyle,
    annotationBox: {
      height: rubyHeight,
      alignItems: 'center',
      justifyContent: 'center',
    } satisfies ViewStyle,
    translation: {
      fontSize: scaled(tier.translationSize),
      lineHeight: scaled(tier.translationLineHeight),
    } satisfies TextStyle,
    paragraph: {
      flexDirection: 'row',
      flexWrap: singleLine ? 'nowrap' : 'wrap',
      justifyContent: 'center',
      alignItems: 'flex-start',
      alignContent: 'flex-start',
      columnGap: 0,
      rowGap: scaled(tier.rowGap),
    } satisfies ViewStyle,
    chunkGapHalf: scaled(tier.colGap) / 2,
    word: { flexShrink: 0, paddingBottom: 2 } satisfies ViewStyle,
    token: { alignItems: 'center', flexShrink: 0 } satisfies ViewStyle,
    literalBox: {
      height: scaled(tier.literalHeight),
      justifyContent: 'center',
    } satisfies ViewStyle,
    rubyOffset: { top: -1 } satisfies ViewStyle,
    /** What is drawn behind a word. Its top depends on the row of readings. */
    markBox: {
      position: 'absolute',
      left: -SELECTION_OUTSET,
      right: -SELECTION_OUTSET,
      bottom: 0,
      borderRadius: selectionRadius,
      pointerEvents: 'none',
    } satisfies ViewStyle,
    cardPaddingVertical: tier.padY,
    sectionGap: tier.sectionGap,
    targetAccentHeight,
    targetAccentRadius,
    selectionRadius,
    selectionBorderWidth,
    selectionOutset: SELECTION_OUTSET,
    wordBottomPadding: 2,
  }
}
