import { ActivityIndicator, View } from 'react-native'
import { BrandIcon } from '@/ui/BrandIcon'
import { useThemeColor } from '@/ui/theme/activeTheme'
import type { WordCardSpeech } from '../StandardWordCardPage'

type SpeechMarkProps = { text: string; speech: WordCardSpeech; size: number }

/** Beside a text that can be heard: whether it is loading, or being spoken. */
export function SpeechMark({ text, speech, size }: SpeechMarkProps) {
  const actionColor = useThemeColor('action')
  if (!speech.onSpeakText) return null
  return (
    <View aria-hidden className="size-5 items-center justify-center">
      {speech.loadingSpeechText === text ? (
        <ActivityIndicator size="small" color={actionColor} />
      ) : (
        <BrandIcon
          name="media.speak"
          size={size}
          className={speech.speakingText === text ? 'text-action' : 'text-ink-tertiary'}
        />
      )}
    </View>
  )
}
