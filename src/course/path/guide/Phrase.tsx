/*
 * Shows one phrase with its reading and meaning, and a play button if it has speech. It doesn't
 * know whether it sounds: it compares its own key with the playing and loading keys that the page
 * shares, so keys must be unique on the page. A press hands the key and the target back to
 * `onPlay`, which decides between start and stop.
 */
import { ActivityIndicator, Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { ChapterGuideTarget } from './chapterGuideContent'
import type { GuidePlayback } from './ChapterGuideProps'

type PhraseProps = { phraseKey: string; target: ChapterGuideTarget; playback: GuidePlayback }

/**
 * Marks the text and its reading as Japanese, whatever language the interface is in.
 */
const JAPANESE = { language: 'ja', accessibilityLanguage: 'ja-JP' }

/**
 * Absent parts leave no gap: without speech there is no button and the text gets a little padding
 * instead. A reading equal to the text, as with こんにちは, isn't written twice.
 */
export function Phrase({ phraseKey, target, playback }: PhraseProps) {
  const { text, reading, meaning, speech } = target
  return (
    <View className="flex-row items-start gap-2">
      {speech && (
        <PlayButton
          text={'text' in speech ? speech.text : text}
          playing={playback.playingKey === phraseKey}
          loading={playback.loadingKey === phraseKey}
          onPress={() => playback.onPlay(phraseKey, target)}
        />
      )}
      <View className={cn('min-h-11 flex-1 justify-center', !speech && 'px-1')}>
        <Text typography="subheading" weight="bold" {...JAPANESE}>
          {text}
        </Text>
        {Boolean(reading) && reading !== text && (
          <Text typography="caption" className="text-ink-secondary" {...JAPANESE}>
            {reading}
          </Text>
        )}
        {Boolean(meaning) && (
          <Text typography="detail" className="text-ink-secondary">
            {meaning}
          </Text>
        )}
      </View>
    </View>
  )
}

/**
 * Loading wins over playing in both the label and the icon, so if both were set the spinner would
 * show. The button can still be pressed while it loads, which is how a sound is cancelled before
 * it starts.
 */
function PlayButton(props: {
  text: string
  playing: boolean
  loading: boolean
  onPress: () => void
}) {
  const { text, playing, loading, onPress } = props
  // The spinner takes its colour as a value, while the icon below gets the same colour by class
  // name.
  const learning = useThemeColor('learning')
  const action = playing ? t('停止播放发音') : t('播放「{{text}}」的发音', { text })
  return (
    <Pressable
      {...toggledState(playing)}
      role="button"
      aria-busy={loading}
      aria-label={loading ? t('正在加载标准发音') : action}
      className={cn(
        'size-11 items-center justify-center rounded-full active:bg-fill',
        (playing || loading) && 'bg-fill',
      )}
      onPress={onPress}
    >
      {loading ? (
        <ActivityIndicator size="small" color={learning} aria-hidden />
      ) : (
        <BrandIcon
          name={playing ? 'media.stop' : 'media.speak'}
          size={nativeVisualTokens.navigation.iconSize}
          className={playing ? 'text-learning' : 'text-ink-secondary'}
          aria-hidden
        />
      )}
    </Pressable>
  )
}
