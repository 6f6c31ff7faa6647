/*
 * Renders one card of the deck as a miniature page: a tinted wash, then a head with the word, the
 * clip, a row of mock actions and the sentence. `CardProps` is handed on whole to most sections,
 * and each picks out what it needs. The theme changes the strength of shadow and wash, `mastered`
 * changes colours and labels, and being on top decides whether the clip may run. A text scale of 1
 * is set around the content because the card has a fixed size.
 */
import { memo, useId } from 'react'
import { View } from 'react-native'
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg'
import { pickCopy } from '@/onboarding/answers/copy'
import { FilmCardVideoWindow } from '@/onboarding/shared/FilmCardVideoWindow'
import { boxShadow } from '@/ui/boxShadow'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Text, TextScaleContext } from '@/ui/Text'
import { useActiveTheme, useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { BlueprintDeckCard } from './blueprintDeckCards'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from './blueprintLayout'
import { CardSentence } from './CardSentence'
import { StatusDot } from './StatusDot'

/**
 * `memo` compares these four by identity, so `card` should stay the same object between renders;
 * the screen ensures that by memoising its list of cards.
 */
type CardProps = {
  card: BlueprintDeckCard
  isTop: boolean
  /**
   * Says that the deck as a whole may play. A card further down receives the same value and has to
   * check `isTop` itself.
   */
  liveVideoAllowed: boolean
  locale: string
}

/** A page of the feed in small. Nothing on it can be pressed. */
export const FeedAbstractDeckCardSurface = memo(function FeedAbstractDeckCardSurface(
  props: CardProps,
) {
  const { card, isTop } = props
  // One flag picks both the shadow and the wash opacity, so the two switch theme together.
  const isDark = useActiveTheme() === 'dark'
  const shadow = boxShadow(useThemeColor('shadow-ink'), {
    shadowOffset: { width: 0, height: LAYOUT.cardShadowOffsetY },
    shadowRadius: LAYOUT.cardShadowRadius,
    shadowOpacity: isDark ? LAYOUT.cardShadowOpacityDark : LAYOUT.cardShadowOpacityLight,
  })
  // The test id gains `top-` while the card is on top, so it changes as the deck is leafed
  // through. Pointer events are off here because the wrapper around the card handles the gestures.
  return (
    <View
      testID={`blueprint-deck-card-${isTop ? 'top-' : ''}${card.id}`}
      className="pointer-events-none overflow-hidden border-[0.5px] border-card-rim bg-canvas"
      style={{
        width: LAYOUT.cardWidth,
        height: LAYOUT.cardHeight,
        borderRadius: LAYOUT.cardRadiusOuter,
        boxShadow: shadow,
      }}
    >
      <Wash opacity={isDark ? LAYOUT.cardWashOpacityDark : LAYOUT.cardWashOpacityLight} />
      <TextScaleContext value={1}>
        <Head {...props} />
        <Clip {...props} />
        <ActionBar {...props} />
        <CardSentence spans={card.spans} translation={card.translation} />
      </TextScaleContext>
    </View>
  )
})

/**
 * A vertical gradient behind the head, from the soft action colour at the given opacity down to a
 * canvas colour that is fully transparent, so it ends without an edge.
 */
function Wash({ opacity }: { opacity: number }) {
  // Several cards are mounted at once and each needs a gradient id of its own. `useId` can return
  // characters such as colons, which would upset the `url(#…)` reference: `:r1:` becomes
  // `feedCardWash_r1`.
  const id = `feedCardWash_${useId().replace(/[^\w-]/g, '')}`
  const [from, to] = [useThemeColor('action-soft'), useThemeColor('canvas')]
  return (
    <View aria-hidden className="absolute top-0 left-0">
      <Svg width={LAYOUT.cardWidth} height={LAYOUT.cardWashHeight}>
        <Defs>
          <LinearGradient id={id} x1={0} y1={0} x2={0} y2={1}>
            <Stop offset={0} stopColor={from} stopOpacity={opacity} />
            <Stop offset={1} stopColor={to} stopOpacity={0} />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  )
}

/**
 * Centres the status capsule, the word and its meaning. Word and meaning are cut to one line each,
 * so long entries can't push the clip down.
 */
function Head({ card, isTop }: CardProps) {
  // The dot's colour for a word not yet mastered: accented on the top card, muted below. A
  // mastered word shows the known colour in either place.
  const waiting = isTop ? 'bg-action' : 'bg-ink-quaternary'
  return (
    <View
      className="items-center gap-1"
      style={{
        paddingTop: LAYOUT.cardTopPadTop,
        paddingBottom: LAYOUT.cardTopPadBottom,
        paddingHorizontal: LAYOUT.cardTopPadH,
      }}
    >
      <View className="flex-row items-center gap-1.5">
        <StatusDot className={card.mastered ? 'bg-known' : waiting} />
        <Text
          typography="caption"
          weight="semibold"
          className={cn('tabular-nums', card.mastered ? 'text-known-text' : 'text-ink-secondary')}
        >
          {card.capsuleTag}
        </Text>
      </View>
      <Text
        language="ja"
        weight="bold"
        numberOfLines={1}
        style={{
          fontFamily: nativeVisualTokens.typography.japaneseSubtitle,
          fontSize: LAYOUT.cardTargetWordSize,
          lineHeight: LAYOUT.cardTargetWordLine,
          letterSpacing: LAYOUT.cardTargetWordTracking,
        }}
      >
        {card.word}
      </Text>
      <Text typography="caption" numberOfLines={1} className="text-ink-secondary">
        {card.targetMeaning}
      </Text>
    </View>
  )
}

/**
 * The duration pill comes after the video window so that it is painted over the picture.
 */
function Clip({ card, isTop, liveVideoAllowed }: CardProps) {
  // Both conditions are needed. With one card on top, at most one window is active, and none while
  // the deck is being dealt or claimed.
  const isLive = isTop && liveVideoAllowed
  return (
    <View className="bg-media" style={{ height: LAYOUT.cardVideoHeight }}>
      <FilmCardVideoWindow posterSrc={card.posterImg} videoSrc={card.videoSrc} active={isLive} />
      <View
        className="absolute flex-row items-center gap-1 bg-media"
        style={{
          top: LAYOUT.cardClipPillInset,
          right: LAYOUT.cardClipPillInset,
          paddingHorizontal: LAYOUT.cardClipPillPadH,
          paddingVertical: LAYOUT.cardClipPillPadV,
          borderRadius: LAYOUT.cardClipPillRadius,
          opacity: LAYOUT.cardClipPillBgOpacity,
        }}
      >
        {isLive && <StatusDot className="bg-action" size={LAYOUT.cardLiveDotSize} />}
        <Text typography="micro" weight="semibold" className="text-media-foreground">
          ▶ {card.durationTag}
        </Text>
      </View>
    </View>
  )
}

/**
 * The first dot is the wide one and the other two share a width, so the widths can't serve as keys
 * and the index does.
 */
const MINI_DOTS = [LAYOUT.cardMiniDotActiveW, LAYOUT.cardMiniDotIdleW, LAYOUT.cardMiniDotIdleW]

/**
 * A picture of the feed's controls, hidden from screen readers since nothing here can be operated.
 */
function ActionBar({ card: { mastered }, locale }: CardProps) {
  // The left and right parts take equal shares of the width, which keeps the dots centred however
  // long the label is.
  return (
    <View
      aria-hidden
      className="flex-row items-center"
      style={{ height: LAYOUT.cardActionBarHeight, paddingHorizontal: LAYOUT.cardActionBarPadH }}
    >
      <View className="flex-1 flex-row items-center gap-1">
        <BrandIcon
          name="clip.mastered"
          size={LAYOUT.actionIconSize}
          weight={mastered ? 'fill' : 'regular'}
          className={mastered ? 'text-known' : 'text-ink-tertiary'}
        />
        <Text typography="caption" className={mastered ? 'text-known-text' : 'text-ink-tertiary'}>
          {mastered ? pickCopy(locale, 'Mastered', '已掌握') : pickCopy(locale, 'Know it', '掌握')}
        </Text>
      </View>
      <View className="flex-row gap-[3px]" style={{ opacity: LAYOUT.cardMiniDotOpacity }}>
        {MINI_DOTS.map((width, index) => (
          <View
            key={index}
            className="rounded-full bg-ink"
            style={{ width, height: LAYOUT.cardMiniDotH }}
          />
        ))}
      </View>
      <View className="flex-1 items-end">
        <BrandIcon name="clip.explain" size={LAYOUT.actionIconSize} className="text-ink-tertiary" />
      </View>
    </View>
  )
}
