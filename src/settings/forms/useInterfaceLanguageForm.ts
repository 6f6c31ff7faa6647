import type { InterfaceLanguageOption } from '@/i18n/languages'
import { changeInterfaceLanguage, t } from '@/i18n/translator'
import {
  languagePreferenceRead,
  prepareInterfaceLanguage,
} from '@/learning/study/languagePreference'
import { errorMessage, optionalErrorMessage } from '@/lib/errors/errorMessage'
import { ContractError } from '@/lib/errors/contractFault'
import { attempt, useSettingForm, type FormVisit } from './useSettingForm'
import type { InterfaceLanguageProps } from './InterfaceLanguage'

export type InterfaceLanguageForm = {
  options: readonly InterfaceLanguageOption[]
  spaceId: string
  onBack: () => void
  /** After the choice is saved, and before the learner leaves. */
  onChanged: (languageTag: string) => unknown
}

export function useInterfaceLanguageForm({
  options,
  spaceId,
  onChanged,
  onBack,
}: InterfaceLanguageForm): InterfaceLanguageProps {
  const read = languagePreferenceRead(spaceId)
  const form = useSettingForm('language', read)
  const stored = form.stored?.effectiveSupportLanguage
  const language = form.draft ?? stored ?? ''

  /** The interface speaks the new language only when the account does. */
  const saveLanguage = (visit: FormVisit) =>
    changeInterfaceLanguage(language, async () => {
      await visit.commit(language, () => prepareInterfaceLanguage(spaceId, language))
      assertOwner(visit)
      void attempt('language preference refresh failed', read.refresh)
      if (visit.isCurrent)
        await attempt('language changed callback failed', () => onChanged(language))
      assertOwner(visit)
      if (visit.isCurrent) await attempt('language navigation callback failed', onBack)
      assertOwner(visit)
    })

  return {
    options,
    language,
    busy: form.saving,
    loading: form.loading,
    changed: language !== stored,
    error: form.error ?? optionalErrorMessage(form.readFault, '无法读取账号语言偏好。'),
    onSelect: (draft) => form.edit({ draft }),
    onSave() {
      if (!options.some(({ languageTag }) => languageTag === language)) return
      void form.save(saveLanguage, (error) => errorMessage(error, '无法保存账号语言偏好。'))
    },
    onBack,
    onRetry() {
      form.edit({ error: undefined })
      void attempt('language preference retry failed', read.refresh)
    },
  }
}

function assertOwner(visit: FormVisit): void {
  if (visit.isActive) return
  throw new ContractError({
    code: 'language-session-ended',
    category: 'session-ended',
    recovery: 'none',
    message: t('无法保存账号语言偏好。'),
  })
}
