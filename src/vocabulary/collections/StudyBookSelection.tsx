/*
 * Switches one page between the list of collections and the title form, depending on whether a
 * form is set. Submitting turns the caller's write into a promise of a boolean, and an effect
 * waits for it, then closes the form or leaves it open beside the caller's error. The form and the
 * pending write go through useUnfinished, so a page mounted again can take them up, while the
 * list's segment, search and category are plain state. A busy caller or a pending write blocks
 * opening and cancelling the form.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { t, useTranslation } from '@/i18n/translator'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { useStableActions } from '@/ui/useStableActions'
import { BookChoice } from './BookChoice'
import { isChoiceChanged, type BookView, type CollectionEntry } from './bookLists'
import { BookTitleForm } from './BookTitleForm'

export type StudyBookSelectionProps = {
  active?: boolean
  books: readonly CollectionEntry[]
  selected: readonly string[]
  /** The choice that counts as unchanged. Without it, the one that the page opened with. */
  initialSelected?: readonly string[]
  /** How many different words the selected collections hold. */
  total: number | null
  busy: boolean
  loading: boolean
  error?: string | null
  initiallyCreate?: boolean
  onRetry: () => void
  onToggle: (id: string) => void
  onSave: () => void
  onClose: () => void
  onOpen: (book: CollectionEntry) => void
  /** With false, or a failure, the form stays open. The caller says why, through `error`. */
  onCreate?: (title: string) => Promise<boolean | void>
  onRename?: (id: string, title: string) => Promise<boolean | void>
  onClearError?: () => void
  onFormCancel?: () => void
  /** Hands over what the back key does while a form is open. */
  onFormBackChange?: (onBack: (() => boolean) | null) => void
}

type Form = 'new' | CollectionEntry

/** Chooses the collections to study, and creates and renames the learner's own. */
export function StudyBookSelection(props: StudyBookSelectionProps) {
  useTranslation()
  const { active = true, selected, onCreate, onFormBackChange } = props
  // Without a setter this keeps the ticks of the first render, however selected changes later.
  const [firstSelected] = useState(selected)
  const [view, setView] = useState<BookView>({ segment: 'preset', search: '', category: 'all' })
  const [form, setForm] = useUnfinished<Form | null>('collection-form', () =>
    props.initiallyCreate ? 'new' : null,
  )
  // A connection lost meanwhile must not bring the form back to save the same once more.
  const [saving, setSaving] = useUnfinished<Promise<boolean> | null>(
    'collection-saving',
    () => null,
  )
  const busy = props.busy || saving !== null
  const changeView = (change: Partial<BookView>) => setView((now) => ({ ...now, ...change }))

  const openForm = (next: Form) => {
    if (busy) return
    setForm(next)
    props.onClearError?.()
  }
  const { cancelForm } = useStableActions({
    cancelForm() {
      if (!busy) {
        setForm(null)
        props.onFormCancel?.()
      }
      // True, even while busy, marks the back key as used. With false, the controller's
      // `formBack.current?.() || onClose()` would close the whole page in the middle of a save.
      return true
    },
  })
  const submit = (open: Form, title: string) => {
    // An unchanged title closes the form without a write. The form has trimmed it, so "Pets " for
    // "Pets" ends here too.
    if (open !== 'new' && title === open.title) return setForm(null)
    props.onClearError?.()
    // A new collection left without a title gets the translated 新词集. If the callback isn't given,
    // write is undefined, which counts as saved below.
    const write =
      open === 'new' ? onCreate?.(title || t('新词集')) : props.onRename?.(open.id, title)
    // Just false means failure, so a callback that resolves with nothing has succeeded. A
    // rejection becomes false as well, which leaves the effect below a single outcome to handle.
    const isSaved = async () => (await write) !== false
    setSaving(isSaved().catch(() => false))
  }
  // As an effect event it sees the latest props and state without being a dependency of the
  // effect. After a failure the form stays set, and clearing saving lets the learner submit again.
  const finishSaving = useEffectEvent((isSaved: boolean) => {
    setSaving(null)
    if (!isSaved) return
    setForm(null)
    // A collection made here is the learner's own, so it is listed under personal, and an old
    // search text could hide it.
    changeView({ segment: 'personal', search: '' })
  })
  useEffect(() => {
    // Turned off on cleanup, so a page that is gone doesn't finish the save. The page mounted next
    // waits on the same promise and does it instead.
    let isShown = true
    void saving?.then((isSaved) => isShown && finishSaving(isSaved))
    return () => void (isShown = false)
  }, [saving])

  const takesBackKey = active && form !== null
  useEffect(() => {
    if (!takesBackKey) return
    onFormBackChange?.(cancelForm)
    // Withdraws the handler once the form closes or the page turns inactive, so the back key no
    // longer reaches cancelForm.
    return () => onFormBackChange?.(null)
  }, [takesBackKey, onFormBackChange, cancelForm])

  if (form) {
    const renamed = form === 'new' ? undefined : form
    return (
      <SettingsPage
        title={renamed ? t('重命名词集') : t('创建词集')}
        backLabel={t('返回')}
        backDisabled={busy}
        onBack={cancelForm}
        scroll={false}
      >
        <BookTitleForm
          currentTitle={renamed?.title}
          busy={busy}
          error={props.error}
          onSubmit={(title) => submit(form, title)}
        />
      </SettingsPage>
    )
  }
  return (
    <SettingsPage
      title={t('学习词集')}
      backLabel={t('关闭')}
      backDisabled={busy}
      onBack={() => props.onClose()}
      action={onCreate && { label: t('新建'), disabled: busy, onPress: () => openForm('new') }}
      scroll={false}
    >
      <BookChoice
        {...props}
        view={view}
        isChanged={isChoiceChanged(selected, props.initialSelected ?? firstSelected)}
        onView={changeView}
        onOpenForm={openForm}
      />
    </SettingsPage>
  )
}
