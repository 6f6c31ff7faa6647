import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatNumber, t, useTranslation } from '@/i18n/translator'
import type { StudyWord } from '@/learning/study/reads/StudySnapshot'
import { WindowedList } from '@/platform/windowed-list'
import { AppButton } from '@/ui/AppButton'
import { cn } from '@/ui/classNames'
import { IconControl, RAISED } from '@/ui/Control'
import { EmptyPanel } from '@/ui/EmptyPanel'
import { FieldError } from '@/ui/notices/notices'
import { SafeAreaView } from '@/ui/SafeAreaView'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { CardCell, PAGING_THRESHOLD } from '../controls/CardCell'
import { idOf } from '../controls/idOf'
import { MasteryBar } from '../controls/MasteryBar'
import { SearchField } from '../controls/SearchField'
import { WordListSkeleton } from '../controls/WordListSkeleton'
import type { WordDayFilter, WordProgressFilter } from '../rows/wordLabels'
import { WordListRow } from '../rows/WordListRow'
import { RowDivider } from '../rows/wordRowParts'
import { WordProgressFilters, WordStatusTabs } from './wordFilters'

/** What the learner has set. */
export type WordListView = {
  filter: WordProgressFilter
  day: WordDayFilter
  query: string
  filtersOpen: boolean
  masked: boolean
  revealed: readonly string[]
}

export type WordListProps = {
  active?: boolean
  title: string
  state: WordListView & {
    words: readonly StudyWord[]
    progress: { mastered: number; total: number; percent: number }
    speaking?: string | null
    loadingSpeech?: string | null
    error?: string | null
  }
  pending?: boolean
  preparationLabel?: string
  /** The words are about to be replaced, and can't be used meanwhile. */
  updating?: boolean
  loadingMore?: boolean
  loadingPrevious?: boolean
  hasMore?: boolean
  hasPrevious?: boolean
  onMore?: () => void
  onPrevious?: () => void
  onRetry?: () => void
  onBack: () => void
  onToggleFilters: () => void
  onQuery: (text: string) => void
  onFilter: (filter: WordProgressFilter) => void
  onDay: (day: WordDayFilter) => void
  onMask: () => void
  onReveal: (id: string) => void
  onWord: (word: StudyWord) => void
  onSpeak: (word: StudyWord) => void
}

export function WordList(props: WordListProps) {
  useTranslation()
  const { state } = props
  return (
    <SafeAreaView className="flex-1 bg-sheet">
      <NavigationRow {...props} />
      <ProgressCard {...props} />
      <WordStatusTabs filter={state.filter} onFilter={props.onFilter} />
      {state.filtersOpen && (
        <View className="py-1">
          <SearchField
            placeholder={t('搜索词语、读音或释义')}
            value={state.query}
            onChangeText={props.onQuery}
          />
          <WordProgressFilters day={state.day} onDay={props.onDay} />
          <Text typography="caption" className="px-page tabular-nums text-ink-tertiary">
            {t('词条 {{count}} 个', { count: state.words.length })}
          </Text>
        </View>
      )}
      {state.error ? <FieldError className="px-page pt-3">{state.error}</FieldError> : null}
      <Words {...props} />
    </SafeAreaView>
  )
}

function NavigationRow({ title, state: { filtersOpen, masked }, ...on }: WordListProps) {
  // The actions are the wider side. With as much room on the other, the title is in the middle.
  const [sideWidth, setSideWidth] = useState<number>()
  const size = nativeVisualTokens.iconSize.ui
  return (
    <View className="min-h-navigation-height flex-row items-center px-navigation-inset">
      <View style={{ minWidth: sideWidth }}>
        <IconControl
          label={t('返回学习中心')}
          icon="nav.chevron-left"
          onPress={on.onBack}
          className={cn('size-10', RAISED)}
        />
      </View>
      <Text
        role="heading"
        typography="title"
        weight="bold"
        numberOfLines={1}
        className="flex-1 px-2 text-center"
      >
        {title}
      </Text>
      <View
        className={cn('flex-row rounded-full px-1', RAISED)}
        onLayout={({ nativeEvent }) => setSideWidth(nativeEvent.layout.width)}
      >
        <IconControl
          label={t('筛选选项')}
          aria-expanded={filtersOpen}
          icon="vocab.filter"
          size={size}
          ink={filtersOpen ? 'text-learning' : 'text-ink'}
          onPress={on.onToggleFilters}
          className="size-10"
        />
        <IconControl
          label={masked ? t('显示释义') : t('遮盖释义')}
          accessibilityState={{ checked: !masked }}
          icon={masked ? 'vocab.hidden' : 'vocab.visible'}
          size={size}
          onPress={on.onMask}
          className="size-10"
        />
      </View>
    </View>
  )
}

function ProgressCard({ pending, preparationLabel, updating, state: { progress } }: WordListProps) {
  const { mastered, total, percent } = progress
  const figures = `${t('已掌握')} ${formatNumber(mastered)} / ${formatNumber(total)}`
  return (
    <View className={cn('mx-page my-2 gap-2.5 rounded-group p-4', RAISED)}>
      <View className="flex-row items-baseline gap-3">
        <Text
          typography="detail"
          aria-live="polite"
          className="flex-1 tabular-nums text-ink-secondary"
        >
          {(pending && preparationLabel) || (updating ? t('正在更新…') : figures)}
        </Text>
        <Text
          typography="title"
          weight="bold"
          className={cn('tabular-nums', percent >= 100 ? 'text-known-text' : 'text-action-text')}
        >{`${percent}%`}</Text>
      </View>
      <MasteryBar label={t('掌握进度')} mastered={mastered} total={total} percent={percent} />
    </View>
  )
}

function Words(props: WordListProps) {
  const { active = true, updating = false, state } = props
  const { words } = state
  const placeholder = (loading?: boolean) =>
    loading && words.length > 0 ? <WordListSkeleton rows={2} animate={active} /> : undefined
  return (
    <View
      className="flex-1"
      aria-hidden={updating}
      style={{ pointerEvents: updating ? 'none' : 'auto' }}
    >
      <WindowedList
        data={words}
        keyExtractor={idOf}
        keepsPlace
        contentContainerStyle={styles.content}
        keyboardShouldPersistTaps="handled"
        onStartReached={!updating && props.hasPrevious ? () => props.onPrevious?.() : undefined}
        onStartReachedThreshold={PAGING_THRESHOLD}
        onEndReached={!updating && props.hasMore ? () => props.onMore?.() : undefined}
        onEndReachedThreshold={PAGING_THRESHOLD}
        ListHeaderComponent={placeholder(props.loadingPrevious)}
        ListFooterComponent={placeholder(props.loadingMore)}
        ListEmptyComponent={<NoWords {...props} />}
        renderItem={({ item: word, index }) => (
          <CardCell index={index} count={words.length}>
            <WordListRow
              word={word}
              surface="sheet"
              masked={state.masked}
              revealed={state.revealed.includes(word.id)}
              speaking={state.speaking === word.id}
              loadingSpeech={state.loadingSpeech === word.id}
              onWord={() => props.onWord(word)}
              onReveal={() => props.onReveal(word.id)}
              onSpeak={() => props.onSpeak(word)}
            />
            {index > 0 && <RowDivider />}
          </CardCell>
        )}
      />
    </View>
  )
}

function NoWords({ active = true, pending, state, onRetry }: WordListProps) {
  if (pending) return <WordListSkeleton animate={active} />
  if (!state.error) {
    const isEmpty = state.progress.total === 0
    return (
      <EmptyPanel
        message={
          isEmpty ? t('还没有词。在「词汇」里打开一个词，点书签加入。') : t('没有符合条件的词条')
        }
      />
    )
  }
  return (
    <AppButton variant="secondary" className="self-center" onPress={onRetry}>
      {t('重试')}
    </AppButton>
  )
}

const { top, bottom } = nativeVisualTokens.vocabularyListEdges
const styles = StyleSheet.create({ content: { paddingTop: top, paddingBottom: bottom } })
