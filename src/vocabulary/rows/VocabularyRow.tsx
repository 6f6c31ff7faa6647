import { memo } from 'react'
import { Pressable, View, type PressableProps } from 'react-native'
import { GestureDetector, type NativeGesture } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { t, useTranslation } from '@/i18n/translator'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { Control } from '@/ui/Control'
import { toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { useStableActions } from '@/ui/useStableActions'
import { joinParts } from '../controls/joinParts'
import { ManagementPanel, StatusCue } from './behindTheRow'
import { useStatusResult } from './statusResult'
import { useRowSwipe } from './useRowSwipe'
import { useUnmovedPress } from './useUnmovedPress'
import { WORD_PROGRESS_LABELS } from './wordLabels'
import { ReadingAndMeaning, RowDivider, SpeakerGlyph, StatusDot } from './wordRowParts'

export type VocabularyWord = StudyWord & {
  /** A short note beside the written form. */
  originLabel?: string
}

export type VocabularyRowProps = {
  word: VocabularyWord
  /** The list's, which a swipe holds back. */
  scrollGesture?: NativeGesture
  /** A change of its status is being written. */
  busy?: boolean
  /** Its status was changed in this list, and that can be undone. */
  changed?: boolean
  speaking?: boolean
  loadingSpeech?: boolean
  actionsOpen?: boolean
  showDivider?: boolean
  onActionsOpen?: (isOpen: boolean) => void
  onWord: () => void
  onToggle: () => void
  onPlay: () => void
  onMore?: () => void
  onAddToCollection?: () => void
}

type RowContentProps = Omit<VocabularyRowProps, 'word'> &
  Pick<VocabularyWord, 'word' | 'reading' | 'meaning' | 'status' | 'originLabel'>

/** A word that is swiped left to change its status, and right to add it to a collection. */
export function VocabularyRow({ word, ...props }: VocabularyRowProps) {
  // Hundreds of rows get new callbacks and word records with every change of their list.
  const stable = useStableActions({
    onWord: props.onWord,
    onToggle: props.onToggle,
    onPlay: props.onPlay,
    onMore: () => props.onMore?.(),
    onAddToCollection: () => props.onAddToCollection?.(),
    onActionsOpen: (isOpen: boolean) => props.onActionsOpen?.(isOpen),
  })
  return (
    <RowContent
      {...props}
      {...stable}
      onMore={props.onMore && stable.onMore}
      onAddToCollection={props.onAddToCollection && stable.onAddToCollection}
      onActionsOpen={props.onActionsOpen && stable.onActionsOpen}
      word={word.word}
      reading={word.reading}
      meaning={word.meaning}
      status={word.status}
      originLabel={word.originLabel}
    />
  )
}

const RowContent = memo(function RowContent(props: RowContentProps) {
  useTranslation()
  const { status, speaking = false, loadingSpeech = false, actionsOpen = false } = props
  const { onToggle, onMore, onAddToCollection, onActionsOpen } = props
  const reduced = useReducedMotion({ assumed: false })
  const { result, requestFlight } = useStatusResult(status, reduced)
  const canAdd = onAddToCollection !== undefined && onActionsOpen !== undefined
  const { offset, pan, wasTouched } = useRowSwipe({
    enabled: !props.busy,
    canAdd,
    isOpen: actionsOpen,
    reduced,
    scrollGesture: props.scrollGesture,
    onActionsOpen,
    onSwiped() {
      requestFlight()
      onToggle()
    },
  })
  // What lies behind a row is half the cost of drawing it, and most rows are never moved.
  const hasBack = wasTouched || actionsOpen
  const shift = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }))
  const { tracking, unlessMoved } = useUnmovedPress()
  const press = (action: () => void) =>
    unlessMoved(() => (actionsOpen ? onActionsOpen?.(false) : action()))

  return (
    <GestureDetector gesture={pan}>
      <View testID="vocabulary-row" className="overflow-hidden bg-fill">
        {hasBack && canAdd && (
          <ManagementPanel
            {...tracking}
            drag={offset}
            isOpen={actionsOpen}
            onPress={unlessMoved(() => {
              onActionsOpen(false)
              onAddToCollection()
            })}
          />
        )}
        {hasBack && (
          <StatusCue
            drag={offset}
            targetKnown={status !== 'mastered' && !props.changed}
            label={actionLabel(props)}
            reduced={reduced}
          />
        )}
        <Animated.View style={shift}>
          <View className="min-h-16 flex-row items-center bg-canvas">
            <Control
              {...tracking}
              {...toggledState(speaking)}
              aria-label={speechLabel(props)}
              aria-busy={loadingSpeech}
              onPress={press(props.onPlay)}
              className="mx-1.5 size-11 items-center justify-center"
            >
              <SpeakerGlyph speaking={speaking} loading={loadingSpeech} loadingColor="learning" />
            </Control>
            <Pressable
              {...tracking}
              {...actionsWithoutSwipe(props)}
              role="button"
              aria-label={wordLabel(props)}
              aria-busy={props.busy}
              onPress={press(props.onWord)}
              onLongPress={onMore && press(onMore)}
              className="min-h-11 flex-1 justify-center gap-0.5 self-stretch py-2.5 web:-mx-1.5 web:rounded-thumb web:px-1.5 web:-outline-offset-2"
            >
              <WordLines {...props} />
            </Pressable>
            <StatusDot status={status} hidden={result !== null} />
          </View>
        </Animated.View>
        {result}
        {props.showDivider && <RowDivider />}
      </View>
    </GestureDetector>
  )
})

function WordLines({ word, reading, meaning, originLabel }: RowContentProps) {
  return (
    <>
      <View className="flex-row items-baseline gap-2">
        <Text typography="body" weight="semibold" language="ja" className="shrink">
          {word}
        </Text>
        {originLabel !== undefined && (
          <Text
            typography="caption"
            weight="medium"
            numberOfLines={1}
            className="shrink-0 text-learning"
          >
            {originLabel}
          </Text>
        )}
      </View>
      <ReadingAndMeaning word={word} reading={reading} meaning={meaning} />
    </>
  )
}

function actionLabel({ changed, status }: RowContentProps): string {
  if (changed) return t('撤销')
  return status === 'mastered' ? t('重新学习') : t('我认识')
}

function speechLabel({ word, speaking, loadingSpeech }: RowContentProps): string {
  if (loadingSpeech) return t('正在加载标准发音')
  return t(speaking ? '停止朗读 {{word}}' : '朗读 {{word}}', { word })
}

function wordLabel({ word, reading, meaning, originLabel, status }: RowContentProps): string {
  return joinParts(
    [`${word} ${reading}`, meaning, originLabel, t(WORD_PROGRESS_LABELS[status])],
    t('，'),
  )
}

/** What the swipes do, as a screen reader's actions and on the arrow keys. */
function actionsWithoutSwipe(
  props: RowContentProps,
): PressableProps & { 'aria-keyshortcuts': string } {
  const actions = [
    {
      name: 'progress',
      key: 'ArrowLeft',
      label: actionLabel(props),
      run: props.busy ? undefined : props.onToggle,
    },
    { name: 'collection', key: 'ArrowRight', label: t('加入词集'), run: props.onAddToCollection },
    { name: 'longpress', label: t('更多操作'), run: props.onMore },
  ].filter(({ run }) => run)
  return {
    accessibilityActions: actions.map(({ name, label }) => ({ name, label })),
    onAccessibilityAction: ({ nativeEvent }) =>
      actions.find(({ name }) => name === nativeEvent.actionName)?.run?.(),
    'aria-keyshortcuts': actions.flatMap(({ key }) => key ?? []).join(' '),
    onKeyDown: ({ nativeEvent: { key, altKey, metaKey } }) => {
      // With Alt or Meta, an arrow key moves through the browser's history.
      if (!altKey && !metaKey) actions.find((action) => action.key === key)?.run?.()
    },
  }
}
