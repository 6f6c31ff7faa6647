import { Fragment, useState } from 'react'
import { Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { cn } from '@/ui/classNames'
import { WORD_FLASHCARD_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { Hairline } from '@/ui/Hairline'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import type { TextProps } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { WordCardRelatedWord } from '../StandardWordCard'
import type { WordCardSpeech } from '../StandardWordCardPage'
import type { WordCardPartProps } from './FlipCard'
import { SpeechMark } from './SpeechMark'
import { SpokenText } from './SpokenText'
import { interfaceType } from './wordCardType'

const { wordFlashcard: CARD, iconSize } = nativeVisualTokens
const { initialSenseCount } = WORD_FLASHCARD_PRESENTATION

export function Senses({ content: { senses } }: WordCardPartProps) {
  const [expanded, setExpanded] = useState(false)
  const folded = senses.length - initialSenseCount
  return (
    <>
      {(expanded ? senses : senses.slice(0, initialSenseCount)).map((sense, index) => (
        <Fragment key={index}>
          {index > 0 && <Hairline />}
          <View className="flex-row items-baseline gap-1.5">
            {senses.length > 1 && (
              <Text
                typography="caption"
                weight="semibold"
                className="w-4 tabular-nums text-ink-tertiary"
              >
                {index + 1}
              </Text>
            )}
            <View className="flex-1 gap-0.5">
              <Text selectable {...interfaceType(CARD.senseGloss)}>
                {sense.gloss}
              </Text>
              <Aside className="text-ink-tertiary">{sense.meta}</Aside>
              <Aside selectable typography="detail" language="ja">
                {sense.japanese}
              </Aside>
              <Aside selectable typography="detail">
                {sense.chinese}
              </Aside>
              <Aside selectable typography="detail">
                {sense.explanation}
              </Aside>
            </View>
          </View>
        </Fragment>
      ))}
      {folded > 0 && (
        <Pressable
          role="button"
          aria-expanded={expanded}
          hitSlop={8}
          onPress={() => setExpanded(!expanded)}
          className="self-start py-1"
          style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
        >
          <Text typography="caption" weight="semibold" className="text-learning">
            {expanded ? t('收起') : t('展开其余 {{count}} 条释义', { count: folded })}
          </Text>
        </Pressable>
      )}
    </>
  )
}

export function Inflections({ content: { inflections } }: WordCardPartProps) {
  const hasPolite = inflections.some((row) => row.polite)
  const form = {
    selectable: true,
    typography: 'caption',
    weight: 'medium',
    language: 'ja',
  } as const
  return (
    <View>
      {hasPolite && (
        <View className="flex-row gap-2 pb-1">
          <View className="w-16" />
          {[t('简体'), t('敬体')].map((title) => (
            <Text
              key={title}
              typography="micro"
              weight="medium"
              className="flex-1 text-ink-tertiary"
            >
              {title}
            </Text>
          ))}
        </View>
      )}
      {inflections.map(({ label, plain, polite }, index) => (
        <View
          key={index}
          className="flex-row items-center gap-2 bg-canvas py-1.5"
          style={{ borderRadius: CARD.tableRowRadius }}
        >
          <Aside className="w-16 text-ink-tertiary">{label}</Aside>
          <Text {...form} className="flex-1">
            {plain || '–'}
          </Text>
          {hasPolite && (
            <Text {...form} className="flex-1 text-ink-secondary">
              {polite || '–'}
            </Text>
          )}
        </View>
      ))}
    </View>
  )
}

export function Phrases({ content: { phrases }, speech }: WordCardPartProps) {
  return phrases.map(({ text, translation }, index) => (
    <Fragment key={index}>
      {index > 0 && <Hairline />}
      <SpokenText text={text} speech={speech} className="flex-row items-center gap-3">
        <View className="flex-1">
          <Text selectable typography="detail" weight="semibold" language="ja">
            {text}
          </Text>
          <Aside selectable>{translation}</Aside>
        </View>
        <SpeechMark text={text} speech={speech} size={iconSize.micro} />
      </SpokenText>
    </Fragment>
  ))
}

const RELATED_TITLES = { synonym: '近义词', antonym: '反义词', related: '拓展词' } as const

export function RelatedWords({ content: { related }, speech }: WordCardPartProps) {
  return related.map(({ kind, words }, group) => (
    <View key={group} className="gap-1.5">
      <Aside weight="medium">{t(RELATED_TITLES[kind])}</Aside>
      <View className="flex-row flex-wrap gap-2">
        {words.map((word, index) => (
          <RelatedChip key={index} word={word} speech={speech} />
        ))}
      </View>
    </View>
  ))
}

function RelatedChip({ word, speech }: { word: WordCardRelatedWord; speech: WordCardSpeech }) {
  const { text, reading, meaning } = word
  const loading = speech.loadingSpeechText === text
  return (
    <SpokenText text={text} reading={reading} speech={speech} className="max-w-full">
      <View
        className={cn(
          'border border-card-rim px-2.5 py-1.5',
          loading || speech.speakingText === text ? 'bg-learning-soft' : 'bg-canvas',
        )}
        style={{ borderRadius: CARD.insetRadius }}
      >
        <View className="flex-row items-center gap-1.5">
          <Text typography="detail" weight="semibold" language="ja">
            {text}
          </Text>
          {loading && <SpeechMark text={text} speech={speech} size={iconSize.micro} />}
          <Aside language="ja" className="shrink text-ink-tertiary">
            {reading !== text && reading}
          </Aside>
        </View>
        <Aside numberOfLines={1}>{meaning}</Aside>
      </View>
    </SpokenText>
  )
}

/** A quieter line, which takes no room when it has nothing to say. */
function Aside({ className, ...text }: TextProps) {
  if (!text.children) return null
  return <Text typography="caption" {...text} className={cn('text-ink-secondary', className)} />
}
