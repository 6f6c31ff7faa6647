/*
 * Draws the dictionary form as a one-line rounded pill that doesn't shrink, so a meaning beside it
 * gives way first. It holds no state: the size flags pick the text token, and lightBackdrop picks
 * border, fill and text colour together.
 */
import { View } from 'react-native'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { targetHeader, typography } = nativeVisualTokens

/** The dictionary form of an inflected word. */
export function LemmaOriginBadge({
  baseForm,
  compact,
  large,
  lightBackdrop,
}: {
  baseForm: string
  compact: boolean
  large: boolean
  lightBackdrop: boolean
}) {
  // compact is tested first and wins if both flags are set; with neither, the standard size
  // applies.
  const { fontSize, lineHeight } = compact
    ? targetHeader.badgeTextCompact
    : large
      ? targetHeader.badgeTextLarge
      : targetHeader.badgeText
  return (
    <View
      testID="target-lemma-badge"
      className={cn(
        'shrink-0 items-center justify-center rounded-full border px-2 py-0.5',
        lightBackdrop ? 'border-rule bg-canvas' : 'border-media-foreground/40 bg-media-scrim',
      )}
    >
      <Text
        weight="medium"
        language="ja"
        numberOfLines={1}
        className={lightBackdrop ? 'text-ink-tertiary' : 'text-media-foreground'}
        style={{ fontFamily: typography.japaneseSubtitle, fontSize, lineHeight }}
      >
        {baseForm}
      </Text>
    </View>
  )
}
