import { FlatList, ScrollView, View } from 'react-native'
import { browserApp } from '@/config/appEnvironment'
import { formatNumber, t } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { Chip } from '@/ui/Chip'
import { cn } from '@/ui/classNames'
import { Control } from '@/ui/Control'
import { EmptyPanel } from '@/ui/EmptyPanel'
import { InlineNotice } from '@/ui/notices/notices'
import { Text } from '@/ui/Text'
import { idOf } from '../controls/idOf'
import { SearchField } from '../controls/SearchField'
import {
  bookLists,
  bookSelectionMetrics,
  type BookSegment,
  type BookView,
  type CollectionEntry,
} from './bookLists'
import { BookRow, BookRowsSkeleton } from './BookRow'
import { CallToAction } from './CallToAction'
import type { StudyBookSelectionProps } from './StudyBookSelection'

type BookChoiceProps = StudyBookSelectionProps & {
  view: BookView
  isChanged: boolean
  onView: (change: Partial<BookView>) => void
  onOpenForm: (form: 'new' | CollectionEntry) => void
}

const SEGMENTS = [
  ['preset', '官方词书'],
  ['personal', '我的词本'],
] as const
const CATEGORY_LABELS = { all: '全部', JLPT: 'JLPT', 其他: '其他' } as const

/** The manager's list, in which collections are ticked. */
export function BookChoice(props: BookChoiceProps) {
  const { view, onView, busy, error } = props
  const { visible, categories, sizes } = bookLists(props.books, view)
  return (
    <>
      <SearchField
        placeholder={t('搜索词集')}
        value={view.search}
        onChangeText={(search) => onView({ search })}
        onClear={() => onView({ search: '' })}
      />
      <Segments
        shown={view.segment}
        sizes={props.loading ? undefined : sizes}
        onShow={(segment) => onView({ segment })}
      />
      {categories.length > 0 && (
        <ScrollView
          horizontal
          className="shrink-0 grow-0"
          contentContainerClassName="gap-2 px-page pt-2"
          showsHorizontalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
        >
          {categories.map((category) => (
            <Chip
              key={category}
              label={t(CATEGORY_LABELS[category])}
              selected={category === view.category}
              onPress={() => onView({ category })}
            />
          ))}
        </ScrollView>
      )}
      {error ? (
        <View className="gap-2 px-page pt-3">
          <InlineNotice>{error}</InlineNotice>
          <AppButton variant="secondary" onPress={props.onRetry}>
            {t('重试')}
          </AppButton>
        </View>
      ) : null}
      <FlatList
        data={visible}
        keyExtractor={idOf}
        className="flex-1"
        contentContainerClassName="gap-2.5 px-page py-3"
        keyboardShouldPersistTaps="handled"
        // In a browser every scroll would count as a drag, also that of a list that shrinks while typing.
        keyboardDismissMode={browserApp ? 'none' : 'on-drag'}
        ListEmptyComponent={<NoBooks {...props} />}
        renderItem={({ item: book, index }) => (
          <BookRow
            book={book}
            index={index}
            busy={busy}
            checked={props.selected.includes(book.id)}
            onOpen={() => props.onOpen(book)}
            onToggle={() => props.onToggle(book.id)}
            onRename={book.personal && props.onRename ? () => props.onOpenForm(book) : undefined}
          />
        )}
      />
      <View className="px-page pb-4 pt-2">
        <DoneButton {...props} />
      </View>
    </>
  )
}

type SegmentsProps = {
  shown: BookSegment
  /** Undefined until the collections have been read. */
  sizes: Record<BookSegment, number> | undefined
  onShow: (segment: BookSegment) => void
}

function Segments({ shown, sizes, onShow }: SegmentsProps) {
  const { segmentOuterRadius, segmentInnerRadius } = bookSelectionMetrics
  return (
    <View
      role="tablist"
      className="mx-page flex-row bg-fill p-[3px]"
      style={{ borderRadius: segmentOuterRadius }}
    >
      {SEGMENTS.map(([segment, label]) => {
        const isShown = segment === shown
        return (
          <Control
            key={segment}
            role="tab"
            aria-label={sizes ? `${t(label)} ${sizes[segment]}` : t(label)}
            aria-selected={isShown}
            onPress={() => onShow(segment)}
            className={cn(
              'min-h-9 flex-1 flex-row items-center justify-center gap-1.5',
              isShown && 'bg-canvas shadow-card',
            )}
            style={{ borderRadius: segmentInnerRadius }}
          >
            <Text
              typography="detail"
              weight={isShown ? 'semibold' : 'medium'}
              className={isShown ? 'text-ink' : 'text-ink-secondary'}
            >
              {t(label)}
            </Text>
            <Text typography="caption" className="tabular-nums text-ink-tertiary">
              {sizes?.[segment]}
            </Text>
          </Control>
        )
      })}
    </View>
  )
}

function NoBooks({ loading, error, view, onCreate, onOpenForm }: BookChoiceProps) {
  if (loading) return error ? null : <BookRowsSkeleton />
  if (view.search !== '') return <EmptyPanel message={t('没有符合条件的词集')} />
  if (view.segment === 'preset') return <EmptyPanel message={t('暂无词集')} />
  return (
    <View className="items-center">
      <EmptyPanel message={t('创建你的第一个词集')} />
      {onCreate && (
        <View className="-mt-8">
          <CallToAction label={t('创建词集')} onPress={() => onOpenForm('new')} />
        </View>
      )}
    </View>
  )
}

function DoneButton({
  selected,
  total,
  busy,
  loading,
  isChanged,
  onSave,
  onClose,
}: BookChoiceProps) {
  const count = selected.length
  const done = count > 0 ? t('完成 · 已选 {{count}} 本', { count }) : t('完成')
  return (
    <CallToAction
      label={busy ? t('正在保存…') : done}
      spokenLabel={
        isChanged && total !== null
          ? `${t('完成')} · ${formatNumber(total)} ${t('词', { count: total })}`
          : undefined
      }
      disabled={busy || (isChanged && (loading || count === 0))}
      onPress={isChanged ? onSave : onClose}
    />
  )
}
