/*
 * Turns the state of the home's sheets into props for the tools sheet. `useCollections` reads
 * collection titles and the word's memberships, `contentOf` picks title, rows or filters by mode,
 * and the controller adds open state, errors and navigation. Row presses go back through `sheets`
 * to change mode or close, or through `writes` and the home's callbacks to change study data. Work
 * that should follow the sheet's departure is passed to `sheets.close`.
 */
import { useQuery } from '@tanstack/react-query'
import { t } from '@/i18n/translator'
import type { StudyBook, StudyStatus, StudyWord } from '@/learning/study/reads/StudySnapshot'
import type { StudyWrites } from '@/learning/study/writes/useStudyWrites'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import type { HapticScope } from '@/ui/haptics'
import {
  collectionTitlesQuery,
  studyMembershipsQuery,
  withShownTitle,
} from '../collections/studyCollectionQueries'
import { joinParts } from '../controls/joinParts'
import { NO_FILTER, type WordFilter } from '../home/useStatusPages'
import { feelOutcome } from '../writeFeedback'
import type { HomeSheets } from './useHomeSheets'
import {
  VocabularyTools,
  type VocabularyToolsAction,
  type VocabularyToolsProps,
} from './VocabularyTools'

type Home = {
  /**
   * False keeps the sheet closed and both collection queries off.
   */
  active: boolean
  spaceId: string
  books: readonly StudyBook[]
  sheets: HomeSheets
  writes: StudyWrites
  haptics: HapticScope
  /** The studied collections that hold a word. */
  bookIdsOf: (word: StudyWord) => readonly string[]
  onProgress: (word: StudyWord, target: StudyStatus) => void
  onApplyFilter: (filter: WordFilter) => void
  onCreateForWord: (word: StudyWord) => void
  onPlayWord: (identityId: string) => void
}

type Collections = ReturnType<typeof useCollections>
type Content = Partial<VocabularyToolsProps>

/** Fills the tools sheet for the mode that the study home is in. */
export function VocabularyToolsController(home: Home) {
  const { active, sheets, writes } = home
  // `error` is taken out of the content so that a failed write can take precedence over a failed
  // read below.
  const { error, ...content } = contentOf(home, useCollections(home))
  return (
    <VocabularyTools
      actions={[]}
      {...content}
      open={active && sheets.mode !== null && sheets.mode !== 'detail'}
      busy={sheets.busy}
      error={writes.error ?? error}
      onBack={sheets.tools.returnMode && sheets.back}
      onClose={() => sheets.close()}
      onClosed={sheets.onClosed}
    />
  )
}

/**
 * Runs in every mode, as hooks must, but reads only for 'sources' and 'add', the two modes that
 * list collections.
 */
function useCollections({ active, spaceId, sheets, writes }: Home) {
  const wordId = sheets.tools.word?.id ?? ''
  const isNeeded = active && (sheets.mode === 'sources' || sheets.mode === 'add')
  // `enabled` stops fetching and `subscribed` stops updates from the cache, so an idle sheet
  // doesn't render again when these queries change elsewhere.
  const when = { enabled: isNeeded, subscribed: isNeeded }
  const books = useQuery({ ...collectionTitlesQuery(spaceId), ...when })
  const memberships = useQuery({ ...studyMembershipsQuery(spaceId, wordId), ...when })
  const error = optionalErrorMessage(books.error ?? memberships.error, '无法读取学习资料。')
  return {
    all: books.data?.map(withShownTitle) ?? [],
    haveFailed: books.isError,
    holdingWord: writes.memberships(wordId, memberships.data ?? [], memberships.dataUpdatedAt),
    read: {
      error,
      loading: books.data === undefined || memberships.data === undefined,
      // Reads both again, even when only one of them failed.
      onRetry: () => void Promise.all([books.refetch(), memberships.refetch()]),
    },
  }
}

/**
 * The order of the branches matters. Help is opened without a word, so it must come before the
 * `!word` test, which would show filters instead. Past that test `word` is certain to exist, and
 * after 'word' only 'add' and 'sources' remain.
 */
function contentOf(home: Home, collections: Collections): Content {
  const { mode, word } = home.sheets.tools
  if (mode === 'progressHelp') {
    return {
      title: t('掌握进度说明'),
      description: t('同一词在各词集中共用掌握记录，移除词集不会清除学习记录。'),
    }
  }
  if (mode === 'filters' || !word) return filterContent(home)
  if (mode === 'word')
    return {
      word: joinParts([...new Set([word.word, word.reading])]),
      actions: wordActions(word, home),
    }
  const [title, actionsOf] =
    mode === 'add' ? [t('加入词集'), addActions] : [t('词集来源'), sourceActions]
  return {
    ...collections.read,
    word: word.word,
    title,
    actions: actionsOf(word, home, collections),
  }
}

/**
 * Chips edit only the draft held in `sheets`. The home gets it when the footer button is pressed,
 * so closing the sheet otherwise applies nothing.
 */
function filterContent({ books, sheets, onApplyFilter }: Home): Content {
  const { draft, setDraft } = sheets
  return {
    title: t('筛选词表'),
    filters: {
      ...draft,
      sources: books,
      // The spread keeps the other half of the draft: choosing 'n5' with `due` true gives source
      // 'n5', still with `due` true.
      onSource: (source) => setDraft({ ...draft, source }),
      onDue: (due) => setDraft({ ...draft, due }),
      onReset: () => setDraft(NO_FILTER),
    },
    footer: {
      label: t('应用筛选'),
      onPress() {
        onApplyFilter(draft)
        sheets.close()
      },
    },
  }
}

/**
 * `returnMode` records which list the back arrow returns to; `goTo` itself carries the word over.
 */
const addAction = ({ sheets }: Home, returnMode: 'word' | 'sources'): VocabularyToolsAction => ({
  id: 'add',
  label: t('加入词集'),
  icon: 'vocab.bookmark',
  onPress: () => sheets.goTo({ mode: 'add', returnMode }),
})

/**
 * Status decides two rows: 'learned' disables the learn row, 'pending' disables the reset row, and
 * 'mastered' leaves both enabled with the learn row labelled as learning again.
 */
function wordActions(word: StudyWord, home: Home): VocabularyToolsAction[] {
  const { sheets, onProgress, onPlayWord } = home
  return [
    addAction(home, 'word'),
    {
      id: 'sources',
      label: t('词集来源'),
      icon: 'tab.vocab',
      onPress: () => sheets.goTo({ mode: 'sources' }),
    },
    {
      id: 'video',
      label: t('看相关视频'),
      icon: 'media.play-circle',
      // Passed as a follow-up, so playback is requested once the sheet has left the screen.
      onPress: () => sheets.close(() => onPlayWord(word.id)),
    },
    {
      id: 'learn',
      label: word.status === 'mastered' ? t('重新学习') : t('开始学习'),
      icon: 'stat.spark',
      disabled: word.status === 'learned',
      // `hide` leaves the errors of earlier writes standing, where `close` would clear them.
      onPress() {
        sheets.hide()
        onProgress(word, 'learned')
      },
    },
    {
      id: 'reset',
      label: t('恢复未学'),
      icon: 'action.reset',
      disabled: word.status === 'pending',
      // `close` clears write errors, so it comes before the progress change.
      onPress() {
        sheets.close()
        onProgress(word, 'pending')
      },
    },
  ]
}

function sourceActions(
  word: StudyWord,
  home: Home,
  { all, holdingWord }: Collections,
): VocabularyToolsAction[] {
  // The home's books come first, so their title wins when both lists contain an id.
  const titled = [...home.books, ...all]
  // The set joins both origins without repeats: ['n5', 'a'] and ['a', 'b'] give rows n5, a, b. An
  // id with no known title is shown as itself.
  const sources = [...new Set([...home.bookIdsOf(word), ...holdingWord])].map((id) => ({
    id,
    label: titled.find((book) => book.id === id)?.title ?? id,
    readOnly: true,
  }))
  return [...sources, addAction(home, 'sources')]
}

/**
 * Lists personal collections as checkboxes that write at once and leave the sheet open, followed
 * by a row that creates a new one.
 */
function addActions(
  word: StudyWord,
  home: Home,
  { all, holdingWord, haveFailed }: Collections,
): VocabularyToolsAction[] {
  const { sheets, writes, haptics, onCreateForWord } = home
  const own = all
    .filter(({ personal }) => personal)
    .map(({ id, title }) => {
      const selected = holdingWord.includes(id)
      // A press asks for the opposite of what is shown: a ticked row sends `present: false`.
      const write = () =>
        writes.write({ kind: 'membership', identity: word.id, book: id, present: !selected })
      return {
        id,
        label: title,
        selected,
        // The promise can be dropped because `feelOutcome` turns a rejected write into false.
        onPress: () => void feelOutcome(write(), { haptics, channel: 'word-collection' }),
      }
    })
  // Has no `selected`, so it is a button. The "none yet" detail is withheld when reading titles
  // failed, since an empty list then proves nothing.
  const create = {
    id: 'new',
    label: t('创建词集并加入'),
    detail: own.length === 0 && !haveFailed ? t('暂无词集') : undefined,
    onPress: () => sheets.close(() => onCreateForWord(word)),
  }
  return [...own, create]
}
