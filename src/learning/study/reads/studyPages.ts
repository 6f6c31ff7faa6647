import {
  searchDictionaryContent,
  type DictionarySearchHit,
} from '@/dictionary/store/dictionaryContent'
import { DICTIONARY_SEARCH_REVISION } from '@/dictionary/text/dictionarySearch'
import { inJapaneseForms } from '@/dictionary/text/japaneseForms'
import { interfaceLanguage } from '@/i18n/translator'
import { PROGRESS_READS } from '@/learning/progress/invalidateReads'
import { queryGuard } from '@/lib/query/accountSession'
import { cachePolicy } from '@/lib/query/cachePolicy'
import { createQueryWindow } from '@/lib/query/pages/createQueryWindow'
import type { PageWindowContract } from '@/lib/query/pages/pageContracts'
import { countProgress } from '../countProgress'
import { selectStudyPage } from './selectStudyPage'
import type { StudyAnchor, StudyPage, StudyPageQuery } from './StudyPage'
import type { StudyWord } from './StudySnapshot'
import {
  readStudySnapshot,
  STUDY_STALE_MS,
  studyKey,
  studyMeta,
  studySnapshotSource,
} from './studySnapshotSource'
import { unstudied } from './unstudied'

export type StudyWindow = PageWindowContract<StudyPage, StudyWord, StudyAnchor | null>

const PAGING = {
  gcTime: cachePolicy.study.unusedMs,
  maxPages: cachePolicy.study.maxPages,
  initialPageParam: null,
  getNextPageParam: (page: StudyPage) => page.next,
  getPreviousPageParam: (page: StudyPage) => page.previous,
}

/** The book whose own snapshot a list reads, if it doesn't read the space's. */
export const previewedBook = ({ preview, bookId }: StudyPageQuery) => (preview && bookId) || null

/** The first page of a list. */
export async function readStudyPage(spaceId: string, query: StudyPageQuery): Promise<StudyPage> {
  return selectStudyPage(await readStudySnapshot(spaceId, previewedBook(query)), query)
}

export function studyPageWindow(spaceId: string, query: StudyPageQuery): StudyWindow {
  const snapshot = studySnapshotSource(spaceId, previewedBook(query))
  const { kind, bookId, preview, status, day, group } = query
  return createQueryWindow<StudyPage, StudyWord, StudyAnchor | null>(
    {
      ...PAGING,
      queryKey: [...studyKey(PROGRESS_READS.studyPages, spaceId), 'page', query],
      staleTime: STUDY_STALE_MS,
      meta: studyMeta({ space: spaceId, query }, snapshot),
      queryFn: async ({ client, signal, pageParam }) =>
        selectStudyPage(await snapshot.read(client, signal), query, pageParam),
    },
    ({ words }) => words,
    'unknown',
    // Not the search: while that is typed, the list before stays on the screen.
    { retentionKey: ['study-list', spaceId, kind, bookId, preview, status, day, group] },
  )
}

/** What the server's dictionary finds for a text, each word with the learner's own state of it. */
export function dictionaryCloudWindow(spaceId: string, text: string): StudyWindow {
  const snapshot = studySnapshotSource(spaceId)
  const search = { supportLanguage: interfaceLanguage(), count: cachePolicy.study.pageSize }
  const inJapanese = inJapaneseForms(text)
  const query = { kind: 'dictionary', search: text } as const
  return createQueryWindow<StudyPage, StudyWord, StudyAnchor | null>(
    {
      ...PAGING,
      queryKey: [...studyKey('dictionary-cloud', spaceId), text, DICTIONARY_SEARCH_REVISION],
      meta: studyMeta({ space: spaceId, query, remote: true }, snapshot),
      async queryFn({ client, signal, pageParam }) {
        const guard = queryGuard(signal)
        const searchIn = (text: string, cursor?: string) =>
          searchDictionaryContent({ ...search, text, cursor }, signal)
        const searchFirst = async () => {
          const found = await searchIn(text)
          return found.hits.length > 0 || inJapanese === text ? found : searchIn(inJapanese)
        }
        const [found, own] = await Promise.all([
          pageParam ? searchIn(pageParam.word || text, pageParam.remote) : searchFirst(),
          snapshot.read(client, signal),
        ])
        guard()
        const known = new Map(own.words.map((word) => [word.id, word]))
        const words = found.hits.map((hit) => wordOf(hit, known.get(hit.entry.id)))
        const { previousCursor: before, nextCursor: after } = found
        // The other pages have to ask for the form that found something.
        const anchor = { word: found.text === text ? '' : found.text, id: '' }
        return {
          words,
          previous: before ? { ...anchor, remote: before, direction: 'before' } : null,
          next: after ? { ...anchor, remote: after } : null,
          total: found.total,
          progress: countProgress(words),
          nextRefreshAt: Date.parse(own.nextRefreshAt),
        }
      },
    },
    ({ words }) => words,
  )
}

function wordOf({ entry, match }: DictionarySearchHit, own: StudyWord | undefined): StudyWord {
  const { id, word, reading, gloss } = entry
  const found = { id, word, reading, meaning: match?.text || gloss || '' }
  return {
    ...(own ? { ...own, ...found } : unstudied(found)),
    pos: entry.senses[0]?.parts_of_speech.join(' · ') ?? '',
    searchMatch: match,
  }
}
