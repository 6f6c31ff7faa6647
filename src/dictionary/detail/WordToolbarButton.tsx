/*
 * Draws the round icon buttons beside a headword. `WordToolbarButton` holds the common look and
 * the accessibility state, and `WordSpeakButton` translates the state of speech into its props: a
 * spinner while the sound loads, a highlighted stop icon while it plays.
 */
import { ActivityIndicator, Pressable } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon, type BrandIconName } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import type { GlyphWeight } from '@/ui/icons/ownGlyphs'
import { pressOpacity, toggledState } from '@/ui/pressFeedback'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const COLORS = { plain: 'text-ink-secondary', highlighted: 'text-learning', saved: 'text-action' }

type WordToolbarButtonProps = {
  label: string
  icon: BrandIconName
  weight?: GlyphWeight
  /**
   * Any tone but 'plain' also spreads `toggledState(true)` into the button, so it changes more
   * than the colour.
   */
  tone?: keyof typeof COLORS
  /**
   * Puts a spinner in place of the icon but leaves the button pressable.
   */
  loading?: boolean
  /**
   * Only announced, through `aria-busy`. To refuse presses, `disabled` must be set too, as the
   * header does for saving. The speak button sets only this one, so that a press can still stop
   * the speech.
   */
  busy?: boolean
  disabled?: boolean
  onPress: () => void
}

/** An icon beside the headword of a word's card or sheet. */
export function WordToolbarButton(props: WordToolbarButtonProps) {
  const { tone = 'plain', loading = false, busy = false, disabled = false } = props
  const learning = useThemeColor('learning')
  return (
    <Pressable
      role="button"
      aria-label={props.label}
      aria-busy={busy || loading}
      {...(tone !== 'plain' && toggledState(true))}
      disabled={disabled}
      onPress={() => props.onPress()}
      className={cn(
        'size-11 items-center justify-center rounded-full',
        !disabled && 'active:bg-fill',
      )}
      style={{ opacity: pressOpacity({ disabled }) }}
    >
      {loading ? (
        <ActivityIndicator aria-hidden size="small" color={learning} />
      ) : (
        <BrandIcon
          aria-hidden
          name={props.icon}
          weight={props.weight}
          size={nativeVisualTokens.wordDetail.headerIconSize}
          className={COLORS[tone]}
        />
      )}
    </Pressable>
  )
}

type WordSpeakButtonProps = {
  word: string
  speaking?: boolean
  loading?: boolean
  onPress: () => void
}

export function WordSpeakButton({ word, speaking, loading, onPress }: WordSpeakButtonProps) {
  // Speaking decides between stop and start, but while loading the label below speaks of loading
  // whatever this says.
  const action = speaking ? t('停止朗读 {{word}}', { word }) : t('朗读 {{word}}', { word })
  return (
    <WordToolbarButton
      label={loading ? t('正在加载标准发音') : action}
      icon={speaking ? 'media.stop' : 'media.speak'}
      tone={speaking ? 'highlighted' : 'plain'}
      loading={loading}
      busy={speaking}
      onPress={onPress}
    />
  )
}
