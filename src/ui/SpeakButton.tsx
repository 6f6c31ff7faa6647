import { ActivityIndicator, Pressable } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from './BrandIcon'
import { cn } from './classNames'
import { pressOpacity, toggledState } from './pressFeedback'
import { useThemeColor } from './theme/activeTheme'

export type SpeakButtonProps = {
  word: string
  playing: boolean
  loading: boolean
  onPress: () => void
}

const ICON_SIZE = 20

/** Says a word, and stops it while it is being said. */
export function SpeakButton({ word, playing, loading, onPress }: SpeakButtonProps) {
  useTranslation()
  const learning = useThemeColor('learning')
  const action = t(playing ? '停止朗读 {{word}}' : '朗读 {{word}}', { word })
  return (
    <Pressable
      role="button"
      aria-label={loading ? t('正在加载标准发音') : action}
      aria-busy={loading}
      {...toggledState(playing)}
      onPress={onPress}
      className={cn(
        'size-11 items-center justify-center rounded-full',
        (playing || loading) && 'bg-learning-soft',
      )}
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      {loading ? (
        <ActivityIndicator size="small" color={learning} aria-hidden />
      ) : (
        <BrandIcon
          name={playing ? 'media.stop' : 'media.speak'}
          size={ICON_SIZE}
          className={playing ? 'text-learning' : 'text-ink-secondary'}
          aria-hidden
        />
      )}
    </Pressable>
  )
}
