import { Fragment } from 'react'
import { Pressable, ScrollView, View } from 'react-native'
import { useScrollInPage } from '@/feed/pager/useScrollInPage'
import { t } from '@/i18n/translator'
import { Hairline } from '@/ui/Hairline'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { Inflections, Phrases, RelatedWords, Senses } from './backSections'
import { FlashcardFooterBar } from './FlashcardFooterBar'
import type { WordCardFaceProps } from './FlipCard'
import { LevelTag } from './LevelTag'
import { japaneseType } from './wordCardType'

const SECTIONS = [
  { name: 'senses', title: '释义', Section: Senses },
  { name: 'inflections', title: '活用变形', Section: Inflections },
  { name: 'phrases', title: '词组', Section: Phrases },
  { name: 'related', title: '关联词', Section: RelatedWords },
] as const

export function WordCardBack({ shown, ...face }: WordCardFaceProps & { shown: boolean }) {
  const scroll = useScrollInPage()
  const { content, speech, onFlip } = face
  const sections = SECTIONS.filter(({ name }) => content[name].length > 0)
  return (
    <>
      <Pressable
        role="button"
        aria-label={t('返回')}
        onPress={onFlip}
        className="flex-row items-start gap-3 px-5 pb-3 pt-4"
      >
        <View className="flex-1 gap-0.5">
          <Text {...japaneseType(nativeVisualTokens.wordFlashcard.backWord)} numberOfLines={1}>
            {content.word}
          </Text>
          {content.backMeta && (
            <Text
              typography="caption"
              language="ja"
              numberOfLines={1}
              className="text-ink-tertiary"
            >
              {content.backMeta}
            </Text>
          )}
        </View>
        <LevelTag tag={content.levelTag} />
      </Pressable>
      <Hairline />
      <ScrollView
        {...scroll}
        scrollEnabled={shown}
        nestedScrollEnabled
        bounces={false}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        className="flex-1"
        contentContainerClassName="gap-4 px-5 py-3.5"
      >
        {sections.map(({ name, title, Section }, index) => (
          <Fragment key={name}>
            {index > 0 && <Hairline />}
            <View testID={`word-card-${name}`} className="gap-2">
              <Text
                role="heading"
                aria-level={2}
                typography="caption"
                weight="semibold"
                className="text-ink-tertiary"
              >
                {t(title)}
              </Text>
              <Section content={content} speech={speech} />
            </View>
          </Fragment>
        ))}
      </ScrollView>
      <Hairline />
      <FlashcardFooterBar side="back" {...face} />
    </>
  )
}
