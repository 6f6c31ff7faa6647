/*
 * Draws the clip's target word as a pressable headline, with a second row below it when there is a
 * dictionary form or a meaning to show. Layout takes two passes: the first render is sized by the
 * window, then onLayout stores the real width and useHeaderLayout works out the tier, font sizes
 * and slot widths again from it. Whether the word is shrunk and whether the badge appears are both
 * decided by resolveTargetHeaderFit. On a light backdrop the text takes ink colours and no shadow;
 * over media it takes the media colour and a shadow.
 */
import { memo, useState } from 'react'
import { Pressable, View, useWindowDimensions } from 'react-native'
import type { TextStyle } from 'react-native'
import { BrandIcon } from '@/ui/BrandIcon'
import { feedScreenTier, type FeedScreenTier } from '@/ui/clip-geometry/clipGeometry'
import { CLIP_RAIL_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { resolveTargetHeaderFit } from '@/ui/clip-geometry/targetHeaderFit'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { AudioWaveBars } from '@/ui/AudioWaveBars'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { LemmaOriginBadge } from './LemmaOriginBadge'

const { targetHeader, typography, iconSize, interaction, audioSequence, mediaContentShadow } =
  nativeVisualTokens

export type ClipTargetHeaderProps = {
  /** The word as it stands in the clip. */
  target: string
  /** Its dictionary form, when that is another. */
  baseForm?: string | null
  /**
   * Blank text counts as no meaning: it is trimmed before drawing, and an empty result leaves the
   * line out.
   */
  meaning?: string | null
  /** By default there is an info icon wherever a press does something. */
  showInfo?: boolean
  /** The word is being said. */
  speaking?: boolean
  /**
   * Without it the word is still drawn, but the press is disabled and the info icon stays away
   * unless showInfo asks for it.
   */
  onPress?: () => void
}

/**
 * Within a tier the headline steps down from word to long to extraLong when space is short. In
 * compact, long and extraLong are the same token, so the second step changes nothing there. The
 * `satisfies` check makes a forgotten tier a type error.
 */
const SIZES = {
  compact: {
    word: targetHeader.compactWord,
    long: targetHeader.extraLongWord,
    extraLong: targetHeader.extraLongWord,
    meaning: targetHeader.compactMeaning,
    badge: targetHeader.badgeTextCompact,
  },
  standard: {
    word: targetHeader.standardWord,
    long: targetHeader.compactWord,
    extraLong: targetHeader.extraLongWord,
    meaning: targetHeader.standardMeaning,
    badge: targetHeader.badgeText,
  },
  large: {
    word: targetHeader.largeWord,
    long: targetHeader.largeLongWord,
    extraLong: targetHeader.largeExtraLongWord,
    meaning: targetHeader.largeMeaning,
    badge: targetHeader.badgeTextLarge,
  },
} as const satisfies Record<FeedScreenTier, object>

/** The word a clip was chosen for, with its dictionary form and its meaning. */
export const ClipTargetHeader = memo(function ClipTargetHeader({
  target,
  baseForm,
  meaning,
  onPress,
  showInfo = onPress !== undefined,
  speaking = false,
}: ClipTargetHeaderProps) {
  const light = useClipLightBackdrop()
  // 0 stands for "not laid out yet" and makes useHeaderLayout fall back to the window.
  const [measured, setMeasured] = useState(0)
  // Both slots are reserved as soon as either is needed. A word that is spoken without an info
  // icon still has an empty slot on its right, which keeps it centred, and a wave that comes and
  // goes beside an icon doesn't shift it.
  const sideSlots = speaking || showInfo
  const { tier, fit, headline, infoSize, slotWidth, infoTop } = useHeaderLayout({
    target,
    baseForm,
    meaning,
    measured,
    sideSlots,
  })
  // Built even on a light backdrop, where it goes unused, because useThemeColor is a hook and has
  // to run on every render.
  const shadow: TextStyle = {
    ...mediaContentShadow,
    textShadowColor: useThemeColor('media-content-shadow'),
  }
  const overMedia = light ? undefined : shadow
  // The fit has the last word on the dictionary form: it can withhold the badge, and it supplies
  // the text that the badge shows.
  const badge = fit.showBaseBadge ? fit.badgeLabel : null
  const gloss = meaning?.trim() ?? ''
  // Trimmed so that a padded copy of the target is recognised as the same word. With target 食べる
  // and baseForm " 食べる ", the label is just 食べる; with target 食べた it is "食べた，食べる".
  const origin = baseForm?.trim() ?? ''
  return (
    <View
      className="w-full items-center"
      onLayout={({ nativeEvent }) => {
        // Rounding to whole units keeps tiny layout differences from changing the state and
        // rendering again.
        const width = Math.round(nativeEvent.layout.width)
        // A width of 0 is skipped, since storing it would throw away a good measurement and bring
        // back the window fallback.
        if (width > 0) setMeasured(width)
      }}
    >
      <Pressable
        testID="clip-target-word"
        role="button"
        aria-label={origin && origin !== target ? `${target}，${origin}` : target}
        aria-disabled={!onPress}
        disabled={!onPress}
        onPress={onPress && (() => onPress())}
        className="max-w-full items-center rounded-sheet px-2 py-0.5"
        style={({ pressed }) => ({
          gap: tier === 'compact' ? 4 : 6,
          opacity: pressed && onPress ? interaction.pressedOpacity : interaction.enabledOpacity,
          transform: [{ scale: pressed && onPress ? targetHeader.pressScale : 1 }],
        })}
      >
        <View className="max-w-full flex-row items-center justify-center gap-2">
          {sideSlots && (
            <View
              aria-hidden
              className="items-center"
              style={{ width: slotWidth, pointerEvents: 'none' }}
            >
              {speaking && <AudioWaveBars size="md" media={!light} />}
            </View>
          )}
          <View className="shrink border-b-2 border-action pb-0.5">
            <Text
              role="heading"
              weight="bold"
              language="ja"
              numberOfLines={1}
              className={light ? 'text-center text-ink' : 'text-center text-media-foreground'}
              style={[headline, { fontFamily: typography.japaneseSubtitle }, overMedia]}
            >
              {target}
            </Text>
          </View>
          {sideSlots && (
            <View
              aria-hidden
              className="items-center"
              style={{ width: slotWidth, height: infoSize, marginTop: infoTop }}
            >
              {showInfo && (
                <BrandIcon
                  name="target.info"
                  size={infoSize}
                  className={light ? 'text-ink-quaternary' : 'text-media-foreground'}
                />
              )}
            </View>
          )}
        </View>
        {(badge || gloss !== '') && (
          <View className="max-w-full flex-row items-center justify-center gap-2">
            {badge && (
              <LemmaOriginBadge
                baseForm={badge}
                compact={tier === 'compact'}
                large={tier === 'large'}
                lightBackdrop={light}
              />
            )}
            {gloss !== '' && (
              <Text
                numberOfLines={1}
                className={
                  light
                    ? 'shrink text-center text-ink-secondary'
                    : 'shrink text-center text-media-foreground'
                }
                style={[SIZES[tier].meaning, overMedia]}
              >
                {gloss}
              </Text>
            )}
          </View>
        )}
      </Pressable>
    </View>
  )
})

/** Until the header has been measured, it goes by the width of the window. */
function useHeaderLayout({
  target,
  baseForm,
  meaning,
  measured,
  sideSlots,
}: Pick<ClipTargetHeaderProps, 'target' | 'baseForm' | 'meaning'> & {
  measured: number
  sideSlots: boolean
}) {
  const window = useWindowDimensions()
  // The measured width leaves out the inset at both ends, while the tier is judged by a full
  // window width. Adding the insets back puts both cases on one scale: if endInset were 16, a
  // header measured at 358 would be judged as 390.
  const insets = 2 * CLIP_RAIL_PRESENTATION.endInset
  const tier = feedScreenTier(measured > 0 ? measured + insets : window.width, window.height)
  const sizes = SIZES[tier]
  const infoSize = tier === 'large' ? iconSize.targetInfoLarge : iconSize.targetInfo
  // One width serves both slots, so it must hold the wider of the info icon and the wave.
  const slotWidth = Math.max(infoSize, audioSequence.headerWaveSlotMinWidth)
  // Before measuring, the estimate never drops below 240, even when the window less its insets is
  // narrower. chromeWidth is what the word cannot use: 16 matches the px-2 padding on both sides,
  // and the two gap-2 gaps beside the slots bring it to 32. With slots 24 wide that makes 2 × 24 +
  // 32 = 80.
  const fit = resolveTargetHeaderFit({
    headline: target,
    baseForm,
    meaning,
    availableWidth: measured > 0 ? measured : Math.max(240, window.width - insets),
    heroFontSize: sizes.word.fontSize,
    compactHeroFontSize: sizes.long.fontSize,
    badgeFontSize: sizes.badge.fontSize,
    chromeWidth: sideSlots ? 2 * slotWidth + 32 : 16,
  })
  // heroExtraCompact is tested first, so it wins when both flags are set. The icon's offset
  // follows the shrunken headline too: heroCompact picks the compact offset even on a large
  // screen.
  return {
    tier,
    fit,
    infoSize,
    slotWidth,
    headline: fit.heroExtraCompact ? sizes.extraLong : fit.heroCompact ? sizes.long : sizes.word,
    infoTop:
      tier === 'compact' || fit.heroCompact
        ? targetHeader.infoTopOffsetCompact
        : tier === 'large'
          ? targetHeader.infoTopOffsetLarge
          : targetHeader.infoTopOffset,
  }
}
