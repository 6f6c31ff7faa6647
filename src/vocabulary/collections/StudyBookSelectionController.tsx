import { useQuery } from '@tanstack/react-query'
import { useCallback, useRef, useState } from 'react'
import { useTranslation } from '@/i18n/translator'
import type { StudyBook } from '@/learning/study/reads/StudySnapshot'
import type { StudyWrites } from '@/learning/study/writes/useStudyWrites'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { useUnfinished } from '@/lib/session/sessionMemory'
import type { HapticScope } from '@/ui/haptics'
import { useBackKey } from '@/ui/useBackKey'
import { idOf } from '../controls/idOf'
import { feelOutcome } from '../writeFeedback'
import { isChoiceChanged } from './bookLists'
import { StudyBookSelection } from './StudyBookSelection'
import { studyBooksQuery, studySelectionCountQuery, withShownTitle } from './studyCollectionQueries'

type StudyBookSelectionControllerProps = {
  spaceId: string
  active: boolean
  /** The collections that are studied, where the summary had loaded when the page opened. */
  studiedIds: readonly string[] | undefined
  /** The page opens in its form, to make a collection that holds this word. */
  forWordId: string | undefined
  /** The stack's, which stays as it is while one of them is under way. */
  writes: StudyWrites
  haptics: HapticScope
  onOpen: (book: StudyBook) => void
  onChosen: (books: readonly StudyBook[]) => void
  onClose: () => void
}

export function StudyBookSelectionController(props: StudyBookSelectionControllerProps) {
  useTranslation()
  const { spaceId, active, writes, haptics, onClose } = props
  const [forWordId, setForWordId] = useUnfinished('collection-word', () => props.forWordId)
  const books = useQuery({ ...studyBooksQuery(spaceId), enabled: active, subscribed: active })
  /** A collection was made that isn't among the books yet. */
  const [isOutdated, setIsOutdated] = useState(false)
  // Starting from no ticks, the learner would replace all they study with the first one they set.
  const studied = props.studiedIds ?? books.data?.filter((book) => book.selected).map(idOf) ?? []
  // One that isn't on offer any more couldn't be saved again, and has no row to untick it.
  const initialSelected = studied.filter((id) => books.data?.some((book) => book.id === id) ?? true)
  const [ticked, setTicked] = useUnfinished<readonly string[] | undefined>(
    'ticked-collections',
    () => undefined,
  )
  const selected = ticked ?? initialSelected
  const canSave = books.data !== undefined && selected.length > 0
  const total = useQuery({
    ...studySelectionCountQuery(spaceId, selected),
    enabled: active && canSave,
    subscribed: active,
  })

  const formBack = useRef<(() => boolean) | null>(null)
  const setFormBack = useCallback(
    (onBack: (() => boolean) | null) => void (formBack.current = onBack),
    [],
  )
  useBackKey(active, () => formBack.current?.() || onClose())

  const save = async () => {
    if (writes.isBusy() || !canSave) return
    if (!isChoiceChanged(selected, initialSelected)) return onClose()
    const isCurrent = writes.captureView()
    const write = writes.write({ kind: 'selection', ids: selected })
    if (!(await feelOutcome(write, { haptics, channel: 'collection-selection' }))) return
    props.onChosen(books.data.filter(({ id }) => selected.includes(id)))
    if (isCurrent()) onClose()
  }
  const create = async (title: string) => {
    const write = writes.write({ kind: 'create', title, initialIdentity: forWordId })
    // A connection lost meanwhile would keep the word for the next collection.
    setForWordId(undefined)
    const isCreated = await feelOutcome(write, { haptics, channel: 'collection-create' })
    if (!isCreated) {
      setForWordId(forWordId)
    } else {
      // The list asks the server for each book's progress. The form doesn't wait for that: it would
      // offer to save once more.
      setIsOutdated(true)
      void books.refetch().finally(() => setIsOutdated(false))
    }
    return isCreated
  }
  const shownBooks = (books.data ?? []).map((book) =>
    withShownTitle({ ...book, title: writes.title(book, books.dataUpdatedAt) }),
  )

  return (
    <StudyBookSelection
      active={active}
      books={shownBooks}
      loading={books.data === undefined || isOutdated}
      total={total.data ?? null}
      selected={selected}
      initialSelected={initialSelected}
      busy={writes.busy}
      error={writes.error ?? optionalErrorMessage(books.error, '无法读取学习资料。')}
      initiallyCreate={forWordId !== undefined}
      onToggle={(id) => {
        setTicked(
          selected.includes(id) ? selected.filter((each) => each !== id) : [...selected, id],
        )
        haptics.capture().emit('selection', 'collection-toggle')
      }}
      onSave={() => void save()}
      onClose={onClose}
      onOpen={props.onOpen}
      onCreate={create}
      onRename={(book, title) =>
        feelOutcome(writes.write({ kind: 'rename', book, title }), {
          haptics,
          channel: 'collection-rename',
        })
      }
      onFormCancel={() => {
        setForWordId(undefined)
        writes.clearError()
      }}
      onFormBackChange={setFormBack}
      onClearError={writes.clearError}
      onRetry={() => {
        writes.clearError()
        void books.refetch()
      }}
    />
  )
}
