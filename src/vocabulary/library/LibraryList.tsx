/*
 * Draws a page of saved things of any kind, which rowOf turns into an id, a label and a
 * description. Reaching the end loads from the next offset. Loading, failure and emptiness are
 * kept apart, and a failed later page leaves the loaded rows standing with the notice below them.
 */
import type { ReactNode } from 'react'
import { FlatList } from 'react-native'
import { t } from '@/i18n/translator'
import { Hairline } from '@/ui/Hairline'
import { InlineNotice } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsRow } from '@/ui/settings-kit/SettingsRow'
import { Text } from '@/ui/Text'
import { CardCell, PAGING_THRESHOLD } from '../controls/CardCell'
import { retryAction } from '../controls/retryAction'
import { WordListSkeleton } from '../controls/WordListSkeleton'
import type { LibraryListState } from './useLibraryList'

export type LibraryListNavigation = {
  backLabel?: string
  onBack: () => void
  onOpen: (id: string) => void
}

type LibraryListProps<Item> = LibraryListNavigation & {
  title: string
  emptyText: string
  list: LibraryListState<Item>
  /** The label is in Japanese. */
  rowOf: (item: Item) => { id: string; label: string; description?: ReactNode }
}

/** The page of the saved words, and that of the saved clips. */
export function LibraryList<Item>({
  title,
  emptyText,
  list,
  rowOf,
  backLabel,
  onBack,
  onOpen,
}: LibraryListProps<Item>) {
  // An undefined nextOffset means that there is no further page.
  const { items, loading, error, nextOffset } = list
  const nothingSaved = (
    <Text typography="label" className="px-page py-12 text-center text-ink-tertiary">
      {emptyText}
    </Text>
  )
  // The page's own scrolling is off because the FlatList scrolls. Its default key is the id from
  // rowOf, so ids must be unique within a list. The footer skeleton asks for items, or a first
  // load could show two skeletons at once. The empty text needs both no load and no error, so a
  // failure isn't taken for having saved nothing.
  return (
    <SettingsPage
      title={title}
      backLabel={backLabel ?? t('返回学习资料')}
      onBack={onBack}
      scroll={false}
    >
      <FlatList
        data={items.map(rowOf)}
        contentContainerClassName="py-4"
        renderItem={({ item: { id, ...row }, index }) => (
          <CardCell index={index} count={items.length}>
            {index > 0 && <Hairline className="ml-cell-inset" />}
            <SettingsRow {...row} labelLanguage="ja" onPress={() => onOpen(id)} />
          </CardCell>
        )}
        onEndReachedThreshold={PAGING_THRESHOLD}
        onEndReached={() => nextOffset !== undefined && list.load(nextOffset)}
        ListEmptyComponent={loading ? <WordListSkeleton /> : error ? undefined : nothingSaved}
        ListFooterComponent={
          <>
            {list.loadingMore && items.length > 0 && <WordListSkeleton rows={2} />}
            {error ? (
              <InlineNotice className="m-page" action={retryAction(list.retry)}>
                {error}
              </InlineNotice>
            ) : null}
          </>
        }
      />
    </SettingsPage>
  )
}
