/*
 * Draws a play icon as a button that names its word to screen readers, and dims it when disabled.
 */
import { Pressable } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { pressOpacity } from '@/ui/pressFeedback'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

type WordPlayButtonProps = {
  word: string
  disabled?: boolean
  onPress: () => void
  /**
   * If given, a long hold runs this in place of `onPress`. If left out, a long hold still ends as
   * an ordinary press.
   */
  onLongPress?: () => void
}

/** Leads to the clips in which a word is said. */
export function WordPlayButton({ word, disabled = false, ...actions }: WordPlayButtonProps) {
  useTranslation()
  return (
    <Pressable
      role="button"
      aria-label={t('播放 {{word}}', { word })}
      disabled={disabled}
      onPress={() => actions.onPress()}
      onLongPress={actions.onLongPress}
      className="min-h-11 min-w-11 items-center justify-center"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed, disabled }) })}
    >
      <BrandIcon
        aria-hidden
        name="media.play-circle"
        size={nativeVisualTokens.iconSize.nav}
        className={disabled ? 'text-ink-quaternary' : 'text-ink'}
      />
    </Pressable>
  )
}
