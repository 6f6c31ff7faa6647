/*
 * Runs the form that changes the interface language along with the account's preference. A draft
 * holds what the screen shows, and a visit holds what a save in progress must know even after the
 * screen has moved on. Saving commits the account's change inside the language change, then
 * refreshes the preference, tells the caller and goes back. After a wait it checks again whether
 * the account is still active and the form still shown.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import type { InterfaceLanguageOption } from '@/i18n/languages'
import { changeInterfaceLanguage, t } from '@/i18n/translator'
import {
  languagePreferenceRead,
  prepareInterfaceLanguage,
  type LanguagePreference,
  type PreparedLanguageChange,
} from '@/learning/study/languagePreference'
import { errorMessage, optionalErrorMessage } from '@/lib/errors/errorMessage'
import { errorText } from '@/lib/errors/errorText'
import type { ReadContract } from '@/lib/query/reads'
import { ContractError } from '@/lib/state/contractFault'
import { useRead } from '@/lib/state/screenBindings'
import { debugFail } from '@/lib/telemetry/debugLog'
import type { InterfaceLanguageProps } from './InterfaceLanguage'

export type InterfaceLanguageForm = {
  options: readonly InterfaceLanguageOption[]
  spaceId: string
  onBack: () => void
  /** After the choice is saved, and before the learner leaves. */
  onChanged: (languageTag: string) => unknown
}

type PreferenceRead = ReadContract<LanguagePreference>
/**
 * `read` tells which account the draft belongs to. Without `language` the learner hasn't picked
 * anything, and the stored choice shows.
 */
type Draft = { read: PreferenceRead; saving: boolean; language?: string; error?: string }

/** One look at the preferences of one account. Another account begins another one. */
type Visit = {
  read: PreferenceRead
  /**
   * Turns false when the form unmounts or the account changes, and doesn't turn true again.
   */
  shown: boolean
  /**
   * Changes at once, unlike the draft's flag, which waits for a render. It is this one that stops
   * a second press.
   */
  saving: boolean
  /**
   * The change that isn't committed yet, kept for another try with the same language.
   */
  prepared?: { language: string; change: PreparedLanguageChange }
}

export function useInterfaceLanguageForm(form: InterfaceLanguageForm): InterfaceLanguageProps {
  const { options, spaceId, onBack } = form
  // Compared by identity below, so the form relies on getting the same object for the same space
  // from one render to the next.
  const read = languagePreferenceRead(spaceId)
  const { data, error: readFault } = useRead(read)
  const visit = useVisit(read)
  const [lastDraft, setDraft] = useState<Draft>({ read, saving: false })
  // A draft of another account is ignored in the very render in which the account changes, without
  // an effect that resets it.
  const draft = lastDraft.read === read ? lastDraft : { read, saving: false }
  const edit = (change: Partial<Draft>) =>
    setDraft((now) => ({ ...(now.read === read ? now : { read, saving: false }), ...change }))

  const stored = data?.value.effectiveSupportLanguage
  const language = draft.language ?? stored ?? ''

  const save = async () => {
    const { current } = visit
    // Also rejects the empty string that stands for a choice not loaded yet, as long as no option
    // has an empty tag.
    const isOffered = options.some(({ languageTag }) => languageTag === language)
    if (!current || current.saving || !isCurrent(current) || !isOffered) return
    edit({ saving: true, error: undefined })
    try {
      await saveLanguage(current, { ...form, language })
    } catch (error) {
      // A message from a save that began for another account must not appear in this one's form.
      if (isCurrent(current)) edit({ error: errorMessage(error, '无法保存账号语言偏好。') })
    } finally {
      if (isCurrent(current)) edit({ saving: false })
    }
  }
  return {
    options,
    language,
    busy: draft.saving,
    loading: !data && !readFault,
    changed: language !== stored,
    error: draft.error ?? optionalErrorMessage(readFault, '无法读取账号语言偏好。'),
    onSelect: (languageTag) => edit({ language: languageTag }),
    onSave: () => void save(),
    onBack,
    // Reads the preference again; it doesn't repeat a failed save. The picked language stays in
    // the draft.
    onRetry() {
      edit({ error: undefined })
      refresh({ read }, 'language preference retry failed')
    },
  }
}

/** The interface speaks the new language only when the account does. */
async function saveLanguage(
  visit: Visit,
  { spaceId, language, onChanged, onBack }: InterfaceLanguageForm & { language: string },
): Promise<void> {
  visit.saving = true
  try {
    // Pressed again after a failure, the same change is tried again, not a second one.
    if (visit.prepared?.language !== language) {
      visit.prepared = { language, change: prepareInterfaceLanguage(spaceId, language) }
    }
    const { change } = visit.prepared
    // The commit runs inside this call, so a commit that fails rejects the callback and the error
    // reaches `save`.
    await changeInterfaceLanguage(language, async () => {
      await change.commit()
      // Reached only after a successful commit. If the commit throws, the prepared change stays
      // for the next try; once committed, a later save has to prepare a new one.
      visit.prepared = undefined
      // Repeated after each wait, because the account's session may end during it.
      assertOwner(visit)
      refresh(visit, 'language preference refresh failed')
      // Leaving the form skips the callbacks but doesn't undo the save.
      if (isCurrent(visit)) {
        await attempt('language changed callback failed', () => onChanged(language))
      }
      assertOwner(visit)
      if (isCurrent(visit)) await attempt('language navigation callback failed', onBack)
      assertOwner(visit)
    })
  } finally {
    visit.saving = false
  }
}

function useVisit(read: PreferenceRead) {
  const visit = useRef<Visit>(null)
  // A layout effect, so the visit is in place before the learner can see the form and press save.
  useLayoutEffect(() => {
    const current = { read, shown: true, saving: false }
    visit.current = current
    return () => {
      // Marks the captured visit and not `visit.current`, so a save still running for the old
      // account sees that it is no longer shown.
      current.shown = false
    }
  }, [read])
  return visit
}

const isActive = ({ read }: Pick<Visit, 'read'>) => read.snapshot().availability === 'active'
/**
 * Stricter than `isActive`: the account's session goes on and its form is still on screen.
 */
const isCurrent = (visit: Visit) => visit.shown && isActive(visit)

function assertOwner(visit: Visit): void {
  if (isActive(visit)) return
  throw new ContractError({
    code: 'language-session-ended',
    category: 'session-ended',
    recovery: 'none',
    message: t('无法保存账号语言偏好。'),
  })
}

/**
 * Not awaited, so a slow or failed refresh neither delays nor fails the caller; a failure is just
 * logged.
 */
function refresh({ read }: Pick<Visit, 'read'>, failure: string): void {
  read
    .refresh()
    .catch((error: unknown) => debugFail('state', failure, { reason: errorText(error) }))
}

/** The choice is saved by now, whatever becomes of this. */
async function attempt(failure: string, step: () => unknown): Promise<void> {
  try {
    // Awaited inside the try, so that a step that throws and one that returns a rejected promise
    // are both logged and not passed on.
    await step()
  } catch (error) {
    debugFail('state', failure, { reason: errorText(error) })
  }
}
