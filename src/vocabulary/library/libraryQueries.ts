import { t } from '@/i18n/translator'
import { clipSavesRefreshQuery } from '@/learning/saves/clipSaves'
import { listSavedClipsFromSync } from '@/learning/saves/listSavedClipsFromSync'
import { queryGuard, queryOwner } from '@/lib/query/accountSession'
import { listSnapshotMeta } from '@/lib/query/listSnapshots'
import { createQueryPages } from '@/lib/query/pages/createQueryPages'
import { createQueryRead, replicaQuery } from '@/lib/query/reads'
import { listVocabularyFromSync, loadVocabularyFromSync } from './savedWords'

export type LibraryPage<Item> = { items: readonly Item[]; nextOffset?: number }

type LibraryList<Item> = {
  name: 'vocabulary' | 'clips'
  loadPage: (offset: number, signal: AbortSignal) => Promise<LibraryPage<Item> | null>
}

const LIBRARY_TABLES = [
  'account_preferences',
  'learning_spaces',
  'cache_study_entries',
  'vocabulary_saves',
  'clip_saves',
  'local_clip_versions',
  'cache_space_clip_materials',
  'clip_quality_reports',
]

export const vocabularyPages = (spaceId: string) =>
  libraryPages(spaceId, {
    name: 'vocabulary',
    loadPage: (offset) => listVocabularyFromSync(spaceId, offset),
  })

export const savedClipPages = (spaceId: string) =>
  libraryPages(spaceId, {
    name: 'clips',
    loadPage: (offset, signal) => listSavedClipsFromSync(spaceId, offset, signal),
  })

/** While it is observed, the saved clips are checked against the server's. */
export const savedClipConfirmation = (spaceId: string) =>
  createQueryRead(clipSavesRefreshQuery(spaceId))

export const vocabularyDetailQuery = (spaceId: string, identityId: string) =>
  replicaQuery(['vocabulary-detail', spaceId, identityId], LIBRARY_TABLES, () =>
    required(loadVocabularyFromSync(spaceId, identityId)),
  )

function libraryPages<Item>(spaceId: string, { name, loadPage }: LibraryList<Item>) {
  return createQueryPages<LibraryPage<Item>, Item, number>(
    {
      queryKey: ['library', ...queryOwner(), name, spaceId],
      staleTime: 0,
      networkMode: 'always',
      meta: { tables: LIBRARY_TABLES, ...listSnapshotMeta(['library', spaceId, name], true) },
      initialPageParam: 0,
      getNextPageParam: ({ nextOffset }) => nextOffset,
      async queryFn({ pageParam, signal }) {
        const guard = queryGuard(signal)
        guard()
        const page = await required(loadPage(pageParam, signal))
        guard()
        return page
      },
    },
    ({ items }) => items,
    'local',
  )
}

async function required<T>(loading: Promise<T | null>): Promise<T> {
  const result = await loading
  if (result === null) throw new Error(t('无法读取学习资料。'))
  return result
}
