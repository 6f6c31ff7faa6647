import { useEffect, useMemo, useState } from 'react'
import { DICTIONARY_MAX_QUERY_UTF16 } from '@/dictionary/text/dictionarySearch'
import {
  contentPreparationLabel,
  useContentPreparation,
} from '@/learning/content/contentPreparation'
import { usePageWindow, type PageWindowState } from '@/lib/query/pages/usePageWindow'
import type { ReadSnapshot } from '@/lib/query/reads'
import type { ContractFault } from '@/lib/errors/contractFault'
import type { StudyAnchor, StudyPage, StudyPageQuery } from './StudyPage'
import { dictionaryCloudWindow, previewedBook, studyPageWindow } from './studyPages'
import type { StudyWord } from './StudySnapshot'
import { useStudyPreparation } from './useStudyPreparation'

export type StudyPageState = {
  readState: Pick<ReadSnapshot, 'availability' | 'activity'> & {
    preparationAvailability: ReadSnapshot['availability']
    preparationActivity: ReadSnapshot['activity']
    prepared: boolean
  }
  preparationLabel: string | undefined
  /** All loaded pages as one. */
  data: StudyPage | null
  /** When `data` was read, in milliseconds. Writes are laid over it until it is newer than they are. */
  updatedAt: number
  error: ContractFault | null
  pending: boolean
  /** What is shown doesn't answer the typed text yet. */
  transitioning: boolean
  loadingMore: boolean
  loadingPrevious: boolean
  refreshing: boolean
  /** These three never fail: what goes wrong comes back as `error`. */
  more(): Promise<void>
  previous(): Promise<void>
  retry(): Promise<void>
}

type ListState = PageWindowState<StudyPage, StudyWord, StudyAnchor | null>

const SEARCH_DELAY_MS = 300
/** The dictionary shows the learner's own words almost at once, and asks the server later. */
const DICTIONARY_DELAY_MS = { local: 50, thenOnline: 250 }

/** One list of the learner's words, with its search. The dictionary's list also searches online. */
export function useStudyPage(
  spaceId: string | null,
  query: StudyPageQuery,
  active = true,
  retainPrevious = false,
): StudyPageState {
  const isDictionary = query.kind === 'dictionary'
  const isOn = Boolean(spaceId) && active
  const typed = query.search ?? ''
  const debounced = useDelayed(typed, isDictionary ? DICTIONARY_DELAY_MS.local : SEARCH_DELAY_MS)
  const search = debounced.trim()
  const settled = useDelayed(debounced, DICTIONARY_DELAY_MS.thenOnline, '').trim()

  const { preparation, prepareAgain } = useStudyPreparation(spaceId, {
    active,
    bookId: previewedBook(query),
    forDictionary: isDictionary,
  })
  const localWindow = useLocalWindow(spaceId ?? '', { ...query, search })
  const load = !isDictionary || (preparation.data !== null && !preparation.error)
  const local = usePageWindow(localWindow, { active: isOn, load, retainPrevious })

  const searchesOnline =
    isOn && isDictionary && search !== '' && search.length <= DICTIONARY_MAX_QUERY_UTF16
  const isOnlineActive = searchesOnline && settled === search
  const onlineWindow = useMemo(
    () => dictionaryCloudWindow(spaceId ?? '', search),
    [spaceId, search],
  )
  const online = usePageWindow(onlineWindow, { active: isOnlineActive })

  const [window, shown] =
    isOnlineActive && online.data ? [onlineWindow, online] : [localWindow, local]
  const hasLocalWords = local.data?.value.some(({ items }) => items.length > 0) ?? false
  const needsOnline = searchesOnline && !hasLocalWords && !online.data
  const onlineError = needsOnline && isOnlineActive ? online.error : null
  const error =
    onlineError ?? shown.error ?? shown.nextError ?? shown.previousError ?? preparation.error
  const data = useJoinedPages(shown)
  const mayMove =
    active && shown.activity === 'idle' && !shown.loadingNext && !shown.loadingPrevious

  return {
    readState: {
      availability: shown.availability,
      activity: shown.activity,
      preparationAvailability: preparation.availability,
      preparationActivity: preparation.activity,
      prepared: preparation.data !== null,
    },
    preparationLabel: contentPreparationLabel(useContentPreparation('dictionary/')),
    data,
    updatedAt: shown.observedAt ? Date.parse(shown.observedAt) : 0,
    error,
    pending: (needsOnline && !onlineError) || (Boolean(spaceId) && !data && !error),
    transitioning: shown.preview !== null || debounced !== typed,
    loadingMore: shown.loadingNext,
    loadingPrevious: shown.loadingPrevious,
    refreshing: shown.activity === 'refreshing',
    async more() {
      if (mayMove && shown.next === 'available') await ignoreFailure(window.next())
    },
    async previous() {
      if (mayMove && shown.previous === 'available') await ignoreFailure(window.previous())
    },
    async retry() {
      if (!spaceId) return
      if (shown.previousError) return ignoreFailure(window.previous())
      if (shown.nextError) return ignoreFailure(window.next())
      await prepareAgain()
      await ignoreFailure((onlineError ? onlineWindow : window).refresh())
    },
  }
}

function useDelayed(text: string, delayMs: number, initial = text): string {
  const [delayed, setDelayed] = useState(initial)
  useEffect(() => {
    const timer = setTimeout(() => setDelayed(text), delayMs)
    return () => clearTimeout(timer)
  }, [text, delayMs])
  return delayed
}

/** Queries that mean the same get the same key, and with it the same window. */
function useLocalWindow(spaceId: string, query: StudyPageQuery) {
  const { kind = 'center', preview = false, status = 'all', day = 'all', group, search } = query
  const bookId = ((kind === 'book' || preview) && query.bookId) || null
  const sourceId = query.sourceId || undefined
  const dueOnly = query.dueOnly || undefined
  return useMemo(() => {
    const list = { kind, bookId, preview, sourceId, dueOnly, status, day, group, search }
    return studyPageWindow(spaceId, list)
  }, [spaceId, kind, bookId, preview, sourceId, dueOnly, status, day, group, search])
}

function useJoinedPages({ data, preview, previous, next }: ListState): StudyPage | null {
  const pages = (data ?? preview)?.value
  return useMemo(() => {
    if (!pages?.[0]) return null
    return {
      ...pages[0].detail,
      words: pages.flatMap(({ items }) => items),
      previous: previous === 'available' ? pages[0].detail.previous : null,
      next: next === 'available' ? pages.at(-1)!.nextCursor : null,
    }
  }, [pages, previous, next])
}

/** A failure shows in the window's state, so the caller needn't hear of it. */
async function ignoreFailure(move: Promise<unknown>): Promise<void> {
  await move.catch(() => {})
}
