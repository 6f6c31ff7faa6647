import { useEffect, useState } from 'react'
import { Keyboard } from 'react-native'
import { WordDetailController } from '@/dictionary/detail/WordDetailController'
import { revalidatingLookup } from '@/dictionary/detail/wordDetailQuery'
import { t, useTranslation } from '@/i18n/translator'
import type { StudyBook, StudyStatus, StudyWord } from '@/learning/study/reads/StudySnapshot'
import { useStudyCenter } from '@/learning/study/reads/useStudyCenter'
import type { StudyPageState } from '@/learning/study/reads/useStudyPage'
import { useStudyWrites, type StudyWrites } from '@/learning/study/writes/useStudyWrites'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { normalizeUuid } from '@/lib/ids/publicIds'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { debugLog, debugOperation } from '@/lib/telemetry/debugLog'
import { useHapticScope } from '@/ui/haptics'
import { useBackKey } from '@/ui/useBackKey'
import { useStableActions } from '@/ui/useStableActions'
import { idOf } from '../controls/idOf'
import { DeepSearchPanelController } from '../search/DeepSearchPanelController'
import { isDeepSearchShown, useDeepSearch } from '../search/useDeepSearch'
import { useDictionaryResults } from '../search/useDictionaryResults'
import { useHomeSheets } from '../tools/useHomeSheets'
import { VocabularyToolsController } from '../tools/VocabularyToolsController'
import { feelOutcome } from '../writeFeedback'
import { LearningCenterHome } from './LearningCenterHome'
import { VOCABULARY_STATUS_TABS, type WordStatus } from './LearningCenterHomeProps'
import { useHomeSpeech } from './useHomeSpeech'
import { NO_FILTER, useStatusPages } from './useStatusPages'
import { findWord, listWithChanges, overlaidWords, progressWrite } from './wordProgress'

export type LearningCenterHomeControllerProps = {
  active?: boolean
  spaceId: string
  /** The collections that are studied. Undefined until they have been read. */
  books: readonly StudyBook[] | undefined
  onManage: () => void
  onCreateForWord: (word: StudyWord) => void
  onPlayWord: (identityId: string) => void
}

const NO_BOOKS: readonly StudyBook[] = []

export function LearningCenterHomeController(props: LearningCenterHomeControllerProps) {
  useTranslation()
  const { active = true, spaceId, books = NO_BOOKS } = props
  const [tab, setTab] = useState<WordStatus>('todo')
  const [heldFilter, setFilter] = useState(NO_FILTER)
  const source = books.find(({ id }) => id === heldFilter.source)
  const filter = { source: source?.id ?? null, due: heldFilter.due }
  const search = useSearchMode()

  // A change can be undone for as long as the screen shows the same thing.
  const viewKey = JSON.stringify([
    spaceId,
    tab,
    search.text,
    search.isOn,
    heldFilter.source,
    filter.due,
    search.isOn ? [] : books.map(idOf),
  ])
  const writes = useStudyWrites(spaceId, viewKey, active, true)
  const haptics = useHapticScope(active, viewKey)
  const sheets = useHomeSheets(writes)
  const { speech, sourcesOf, ...speechState } = useHomeSpeech({
    spaceId,
    books,
    active,
    silenced: sheets.mode === 'detail',
  })
  // The sheets take the key themselves.
  useBackKey(active && search.isOn && !sheets.mode, search.toggle)

  const { data: summary, activeWords } = useStudyCenter(spaceId, active)
  const { pages, tabCounts, headerWords } = useStatusPages(spaceId, filter, active && !search.isOn)
  const findCollectionWord = (id: string) =>
    activeWords?.get(normalizeUuid(id) ?? id) ??
    findWord(
      Object.values(pages).flatMap(({ data }) => data?.words ?? []),
      id,
    )
  const results = useDictionaryResults({
    spaceId,
    active,
    text: search.text,
    writes,
    findCollectionWord,
  })
  const page = search.isOn ? results.page : pages[tab]
  const words = search.isOn ? results.words : listWithChanges(page, writes)
  const bookIdsOf = ({ id }: StudyWord) =>
    (findCollectionWord(id) ?? findWord(words ?? [], id))?.bookIds ?? []

  const view = { tab, active, dictionary: search.isOn }
  useCountsLog(
    {
      ...view,
      sourceFiltered: Boolean(source),
      dueOnly: filter.due,
      searching: search.text !== '',
      counts: tabCounts,
    },
    Object.values(pages),
  )

  const changeProgress = (word: StudyWord, target?: StudyStatus) => {
    const command = progressWrite({ word, target, list: words ?? [], receipts: writes.receipts })
    const traceId = debugOperation()().operationId
    const restoring = command.undo ?? false
    debugLog('study_flow', 'clicked', {
      ...view,
      traceId,
      from: word.status,
      target: command.target,
      restoring,
      surface: target ? 'word_tools' : 'row',
    })
    const success = restoring || target || word.status === 'mastered' ? 'action' : 'success'
    void feelOutcome(writes.write({ ...command, traceId }), {
      haptics,
      channel: 'word-mastery',
      success,
    })
  }

  return (
    <>
      <WordDetailController
        spaceId={spaceId}
        word={sheets.detailWord}
        isOpen={active && sheets.mode === 'detail'}
        sourceWords={words ?? undefined}
        pronunciationSources={sheets.detailWord && sourcesOf(bookIdsOf(sheets.detailWord))}
        loadDetail={revalidatingLookup(spaceId)}
        onAddToCollection={sheets.addFromDetail}
        onBack={sheets.closeDetail}
      />
      <LearningCenterHome
        {...pagingOf(page)}
        {...changesOf(writes)}
        active={active}
        tab={tab}
        onTab={(next) => {
          if (next === tab) return
          haptics.capture().emit('selection', 'vocabulary-tab')
          setTab(next)
          writes.clearError()
        }}
        words={words}
        updating={search.isOn ? results.updating : page.transitioning}
        pages={VOCABULARY_STATUS_TABS.map(({ key }) => ({
          ...pagingOf(pages[key]),
          key,
          words: pages[key] === page ? words : overlaidWords(pages[key], writes),
          error: readError(pages[key]),
          onRetry: pages[key].retry,
        }))}
        tabCounts={tabCounts}
        counts={
          summary && {
            all: summary.space.total,
            todo: summary.space.pending,
            learning: summary.space.learning,
            known: summary.space.mastered,
          }
        }
        headerWords={headerWords}
        books={props.books}
        filterLabels={[...(source ? [source.title] : []), ...(filter.due ? [t('只看待复习')] : [])]}
        error={(sheets.mode ? null : writes.error) ?? speechState.error ?? results.error}
        onRetry={() => {
          writes.clearError()
          speechState.clearError()
          void (search.isOn ? results : page).retry()
        }}
        onManage={props.onManage}
        onMastery={changeProgress}
        onWord={(word) => {
          if (!sheets.mode) sheets.openDetail(word)
        }}
        onMoreWord={(word) => sheets.openTools('word', word)}
        onAddToCollection={(word) => sheets.openTools('add', word)}
        onFilters={() => sheets.openFilters(filter)}
        onProgressHelp={sheets.openHelp}
        speakingId={speech.speaking}
        loadingSpeechId={speech.loading}
        onPlay={(word) =>
          [speech.speaking, speech.loading].includes(word.id)
            ? speech.stop()
            : speech.speak(word, sourcesOf(bookIdsOf(word)))
        }
        globalSearch={search.isOn}
        onSearch={search.toggle}
        query={search.text}
        onQuery={search.type}
        onSubmitSearch={search.submit}
        searchTotal={results.total}
        hideSearchEmpty={isDeepSearchShown(search.deep, search.text)}
        searchHeader={
          search.text.trim() !== '' && (
            <DeepSearchPanelController
              query={search.text}
              suggest={results.suggest}
              deep={search.deep}
              speech={speech}
              onRun={search.runDeep}
              onOpenWord={sheets.openDetail}
            />
          )
        }
      />
      <VocabularyToolsController
        {...props}
        active={active}
        books={books}
        sheets={sheets}
        writes={writes}
        haptics={haptics}
        bookIdsOf={bookIdsOf}
        onProgress={changeProgress}
        onApplyFilter={(draft) => {
          if (draft.source !== filter.source || draft.due !== filter.due)
            haptics.capture().emit('selection', 'vocabulary-filter')
          setFilter(draft)
        }}
      />
    </>
  )
}

function useSearchMode() {
  const [{ isOn, text }, setSearch] = useUnfinished('dictionary-search', () => ({
    isOn: false,
    text: '',
  }))
  const deep = useDeepSearch()
  // Also called after a wait, by the dialog that asks for consent.
  const { runDeep } = useStableActions({ runDeep: () => void deep.run(text) })
  return {
    isOn,
    text,
    deep: deep.state,
    runDeep,
    toggle() {
      setSearch({ isOn: !isOn, text: '' })
      deep.reset()
      if (isOn) Keyboard.dismiss()
    },
    type(typed: string) {
      setSearch({ isOn, text: typed })
      deep.reset(typed)
    },
    submit() {
      Keyboard.dismiss()
      runDeep()
    },
  }
}

const readError = ({ error }: StudyPageState) => optionalErrorMessage(error, '无法读取学习资料。')

const pagingOf = (page: StudyPageState) => ({
  hasPrevious: Boolean(page.data?.previous),
  hasMore: Boolean(page.data?.next),
  loadingMore: page.loadingMore,
  updating: page.transitioning,
  onPrevious: page.previous,
  onMore: page.more,
})

const changesOf = ({ receipts, operations }: StudyWrites) => ({
  changedIds: receipts.flatMap(({ intent: { command } }) => (command.undo ? [] : command.word.id)),
  busyIds: operations.flatMap(({ status, intent: { command } }) =>
    status === 'pending' && command.kind === 'progress' ? command.word.id : [],
  ),
})

/** Lets a wrong count be traced to the reads behind it. */
function useCountsLog(view: object, pages: readonly StudyPageState[]): void {
  const record = JSON.stringify({
    ...view,
    queryUpdatedAt: pages.map((page) => page.updatedAt),
    queryState: pages.map((page) => page.readState),
    queryErrors: pages.map(readError),
  })
  useEffect(() => debugLog('study_flow', 'counts_rendered', JSON.parse(record)), [record])
}
