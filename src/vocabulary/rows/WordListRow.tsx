import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { cn } from '@/ui/classNames'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { joinParts } from '../controls/joinParts'
import { WORD_PROGRESS_LABELS } from './wordLabels'
import { ReadingAndMeaning, SpeakerGlyph, StatusDot } from './wordRowParts'

export type WordListRowProps = {
  word: StudyWord
  /** The list hides meanings until they are revealed. */
  masked: boolean
  revealed: boolean
  speaking: boolean
  loadingSpeech?: boolean
  surface?: 'canvas' | 'sheet'
  onWord: () => void
  onReveal: () => void
  onSpeak: () => void
}

export function WordListRow(props: WordListRowProps) {
  useTranslation()
  const { word, masked, speaking, loadingSpeech = false, surface = 'canvas', onWord } = props
  const isCovered = masked && !props.revealed
  const spokenMeaning = joinParts(
    [t(WORD_PROGRESS_LABELS[word.status]), word.pos, word.meaning],
    ' ',
  )
  return (
    <View className={cn('min-h-16 flex-row items-center', surface === 'canvas' && 'bg-canvas')}>
      {/* Under the two other buttons and not around them: screen readers skip a button in a button. */}
      <Control
        aria-label={`${word.word} ${word.reading}`}
        onPress={onWord}
        className="absolute inset-0 active:bg-fill"
      />
      <Control
        aria-label={loadingSpeech ? t('正在加载标准发音') : t('朗读 {{word}}', { word: word.word })}
        aria-busy={speaking || loadingSpeech}
        onPress={props.onSpeak}
        className="mx-1.5 size-11 items-center justify-center"
      >
        <SpeakerGlyph speaking={speaking} loading={loadingSpeech} loadingColor="action" />
      </Control>
      <View className="pointer-events-box-none flex-1 gap-0.5 py-2.5">
        <Text
          typography="body"
          weight="semibold"
          language="ja"
          aria-hidden
          style={{ pointerEvents: 'none' }}
        >
          {word.word}
        </Text>
        <Control
          aria-label={isCovered ? t('显示释义') : spokenMeaning}
          onPress={masked ? props.onReveal : onWord}
        >
          {isCovered ? (
            <Text typography="caption" className="text-ink-quaternary">
              {t('点击显示释义')}
            </Text>
          ) : (
            <ReadingAndMeaning word={word.word} reading={word.reading} meaning={word.meaning} />
          )}
        </Control>
      </View>
      <StatusDot status={word.status} />
    </View>
  )
}
