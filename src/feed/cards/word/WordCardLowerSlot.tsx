import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { WordCardPartProps } from './FlipCard'
import { SpeechMark } from './SpeechMark'
import { SpokenText } from './SpokenText'
import { interfaceType, japaneseType } from './wordCardType'

const { wordFlashcard: CARD, iconSize } = nativeVisualTokens
const QUIET = {
  ...interfaceType(CARD.lowerTranslation),
  className: 'text-center text-ink-secondary',
}

/** Where a clip has its subtitles: the word's first phrase, or a note on it. */
export function WordCardLowerSlot({ content: { phrases, note }, speech }: WordCardPartProps) {
  const [phrase] = phrases
  if (!phrase) {
    return (
      note && (
        <Text testID="word-card-lower-note" {...QUIET} numberOfLines={3}>
          {note}
        </Text>
      )
    )
  }
  const { text, translation } = phrase
  return (
    <SpokenText
      testID="word-card-lower-phrase"
      text={text}
      speech={speech}
      label={t('播放「{{text}}」的发音', { text })}
      className="max-w-full items-center gap-1 self-center"
    >
      <View className="max-w-full flex-row items-center gap-1.5">
        <Text {...japaneseType(CARD.lowerPhrase)} numberOfLines={2} className="shrink text-center">
          {text}
        </Text>
        <SpeechMark text={text} speech={speech} size={iconSize.expandTrigger} />
      </View>
      {translation && (
        <Text {...QUIET} numberOfLines={2}>
          {translation}
        </Text>
      )}
    </SpokenText>
  )
}
