import { ActivityIndicator, Pressable, type PressableProps, type ViewStyle } from 'react-native'
import { t } from '@/i18n/translator'
import { AudioWaveBars } from '@/ui/AudioWaveBars'
import { BrandIcon } from '@/ui/BrandIcon'
import { pressOpacity, toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { cueIconSize } = nativeVisualTokens.audioSequence

export type SentenceSpeechStatus = 'idle' | 'loading' | 'speaking'

type SentenceSpeechButtonProps = Pick<PressableProps, 'hitSlop'> & {
  status: SentenceSpeechStatus
  captioned?: boolean
  style: ViewStyle
  onPress?: () => void
}

/** Speaks the sentence in standard pronunciation, and shows when that is under way. */
export function SentenceSpeechButton(props: SentenceSpeechButtonProps) {
  const { status, captioned = false, onPress } = props
  const cueColor = useThemeColor('audio-cue')
  const labels = {
    idle: t('听一遍本句标准发音'),
    loading: t('正在加载标准发音'),
    speaking: t('标准发音'),
  }
  return (
    <Pressable
      role="button"
      aria-label={labels[status]}
      aria-busy={status === 'loading'}
      {...toggledState(status !== 'idle')}
      disabled={!onPress}
      onPress={() => onPress?.()}
      hitSlop={props.hitSlop}
      className="flex-row items-center justify-center gap-1.5"
      style={({ pressed }) => [props.style, { opacity: pressOpacity({ pressed }) }]}
    >
      {status === 'loading' && <ActivityIndicator aria-hidden size="small" color={cueColor} />}
      {status === 'speaking' && <AudioWaveBars />}
      {status === 'idle' && (
        <BrandIcon
          name="media.speak"
          weight="regular"
          size={cueIconSize}
          className="text-ink-quaternary"
        />
      )}
      {captioned && status !== 'idle' && (
        <Text typography="caption" numberOfLines={1} className="shrink text-audio-cue-ink">
          {status === 'loading' ? t('标准发音加载中…') : labels.speaking}
        </Text>
      )}
    </Pressable>
  )
}
