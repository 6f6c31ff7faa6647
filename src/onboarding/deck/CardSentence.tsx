/*
 * Lays out a Japanese sentence as a wrapping row of small columns, with the translation on one
 * line below. Each column stacks a reading, the base text and an accent bar, and `CardSentence`
 * tells each one whether its right neighbour is marked so that bars can join. Sizes come from the
 * shared layout, and the Japanese text ignores the system font scale to stay within them.
 */
import { View } from 'react-native'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { BlueprintDeckCard } from './blueprintDeckCards'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from './blueprintLayout'

const fontFamily = nativeVisualTokens.typography.japaneseSubtitle

/** The sentence of a plan card, with its readings and its translation. */
export function CardSentence({
  spans,
  translation,
}: Pick<BlueprintDeckCard, 'spans' | 'translation'>) {
  return (
    <View
      className="flex-1 items-center justify-center gap-1"
      style={{
        paddingHorizontal: LAYOUT.cardSubtitlePadH,
        paddingTop: LAYOUT.cardSubtitlePadTop,
        paddingBottom: LAYOUT.cardSubtitlePadBottom,
      }}
    >
      <View className="flex-row flex-wrap items-end justify-center">
        {spans.map((span, index) => (
          <Span key={index} {...span} runsOn={spans[index + 1]?.isTarget} />
        ))}
      </View>
      <Text
        numberOfLines={1}
        className="text-ink-secondary"
        style={{ fontSize: LAYOUT.cardTranslationSize, lineHeight: LAYOUT.cardTranslationLine }}
      >
        {translation}
      </Text>
    </View>
  )
}

/**
 * `runsOn` is undefined for the last span, which has no neighbour, and counts as false.
 */
type SpanProps = BlueprintDeckCard['spans'][number] & {
  /** The next span belongs to the marked word, too. */
  runsOn: boolean | undefined
}

/**
 * The default reading is a space, so a span without one still fills the reading line and its base
 * text stays level with the others. The default replaces undefined only.
 */
function Span({ base, reading = ' ', isTarget, isFunctor, runsOn }: SpanProps) {
  // The weight of an unmarked span. A marked one is bold even if it is a functor, though it keeps
  // the functor colour.
  const plain = isFunctor ? 'regular' : 'semibold'
  // The bar is present under unmarked spans too, just without a colour: its height keeps all
  // columns equally tall in a row aligned at the bottom.
  return (
    <View className="items-center">
      <Text
        aria-hidden
        language="ja"
        allowFontScaling={false}
        className="text-subtitle-reading"
        style={{ fontFamily, fontSize: LAYOUT.cardRubySize, lineHeight: LAYOUT.cardRubyLine }}
      >
        {reading}
      </Text>
      <Text
        language="ja"
        allowFontScaling={false}
        weight={isTarget ? 'bold' : plain}
        className={isFunctor ? 'text-subtitle-functor' : 'text-subtitle-ink'}
        style={{
          fontFamily,
          fontSize: LAYOUT.cardSentenceSize,
          lineHeight: LAYOUT.cardSentenceLine,
        }}
      >
        {base}
      </Text>
      <View
        className={isTarget ? 'self-stretch bg-action' : undefined}
        style={{
          height: LAYOUT.subtitleTargetAccentHeight,
          borderRadius: LAYOUT.subtitleTargetAccentRadius,
          marginTop: LAYOUT.subtitleAccentGap,
          // Covers the round end of the next one, so that a word has a single line under it.
          marginRight: runsOn ? -LAYOUT.subtitleTargetAccentHeight : 0,
        }}
      />
    </View>
  )
}
