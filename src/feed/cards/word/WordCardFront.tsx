import { Pressable, View } from 'react-native'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { FlashcardFooterBar } from './FlashcardFooterBar'
import type { WordCardFaceProps } from './FlipCard'
import { LevelTag } from './LevelTag'
import { PitchAccentReading } from './PitchAccentReading'
import { headwordType, interfaceType, japaneseType } from './wordCardType'

const CARD = nativeVisualTokens.wordFlashcard

export function WordCardFront(props: WordCardFaceProps) {
  const { content, speech, onFlip } = props
  const { word, reading, romaji, meaning, loading, hasBackDetails } = content
  const compact = useFeedScreenTier() === 'compact'
  const Area = hasBackDetails ? Pressable : View
  return (
    <>
      <Area
        {...(hasBackDetails && { role: 'button', 'aria-label': t('查看详情'), onPress: onFlip })}
        className="flex-1 px-5 pt-4"
      >
        <View className="flex-row items-center justify-between gap-3">
          <Text
            typography="caption"
            weight="medium"
            numberOfLines={1}
            className="shrink text-ink-tertiary"
          >
            {content.frontMeta ?? ' '}
          </Text>
          <LevelTag tag={content.levelTag} />
        </View>
        <View className="flex-1 items-center justify-center gap-1">
          {reading && <PitchAccentReading reading={reading} pitchAccent={content.pitchAccent} />}
          <Text {...japaneseType(headwordType(word, { compact }))} className="text-center">
            {word}
          </Text>
          {romaji && (
            <Text {...interfaceType(CARD.romaji)} className="text-center text-ink-tertiary">
              {romaji}
            </Text>
          )}
          {(meaning || loading) && (
            <View className="my-3.5 h-[2.5px] w-8 rounded-full bg-action/60" />
          )}
          {meaning ? (
            <Text
              {...interfaceType(compact ? CARD.meaningCompact : CARD.meaning)}
              numberOfLines={2}
              className="text-center"
            >
              {meaning}
            </Text>
          ) : (
            loading && (
              <View
                role="progressbar"
                aria-label={t('正在加载释义')}
                aria-busy
                className="w-2/3 items-center"
              >
                <View className="h-5 w-3/4 rounded-tag bg-fill" />
              </View>
            )
          )}
          {speech.speechError ? (
            <Text role="alert" typography="caption" className="mt-1 text-center text-danger-text">
              {speech.speechError}
            </Text>
          ) : null}
        </View>
      </Area>
      <FlashcardFooterBar side="front" {...props} />
    </>
  )
}
