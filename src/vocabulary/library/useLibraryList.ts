import { useMemo, useSyncExternalStore } from 'react'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import type { PagesContract } from '@/lib/query/pages/pageContracts'
import { useRead } from '@/lib/state/screenBindings'
import {
  savedClipConfirmation,
  savedClipPages,
  vocabularyPages,
  type LibraryPage,
} from './libraryQueries'

export type LibraryListState<Item> = {
  items: readonly Item[]
  hasSnapshot: boolean
  loading: boolean
  loadingMore: boolean
  refreshing: boolean
  error: string | null
  nextOffset?: number
  /** The next page, or with 0 all pages again. What fails comes back as `error`. */
  load: (offset?: number) => void
  retry: () => void
}

export const useVocabularyList = (spaceId: string) =>
  useLibraryPage(useMemo(() => vocabularyPages(spaceId), [spaceId]))

export function useSavedClipList(spaceId: string) {
  const confirmation = useMemo(() => savedClipConfirmation(spaceId), [spaceId])
  const list = useLibraryPage(
    useMemo(() => savedClipPages(spaceId), [spaceId]),
    () => confirmation.refresh(),
  )
  const confirmed = useRead(confirmation)
  const error = list.error ?? optionalErrorMessage(confirmed.error, '无法加载收藏，请重试。')
  return { ...list, error, loading: list.loading && !error }
}

function useLibraryPage<Item>(
  pages: PagesContract<LibraryPage<Item>, Item, number>,
  refreshConfirmation?: () => Promise<unknown>,
): LibraryListState<Item> {
  const { data, error, nextError, next, activity, loadingNext } = useSyncExternalStore(
    pages.subscribe,
    pages.snapshot,
  )
  const items = useMemo(() => data?.value.flatMap((page) => page.items) ?? [], [data])
  const nextOffset = next === 'available' ? data?.value.at(-1)?.detail.nextOffset : undefined

  const load = (offset = 0) => {
    if (activity !== 'idle' || loadingNext) return
    if (offset === 0) void Promise.allSettled([refreshConfirmation?.(), pages.refresh()])
    else if (nextOffset !== undefined) pages.next().catch(() => {})
  }
  return {
    items,
    hasSnapshot: data !== null,
    loading: !data && !error,
    loadingMore: loadingNext,
    refreshing: activity === 'refreshing',
    error: optionalErrorMessage(error ?? nextError, '无法读取学习资料。'),
    nextOffset,
    load,
    retry: () => load(!error && nextError ? nextOffset : 0),
  }
}
