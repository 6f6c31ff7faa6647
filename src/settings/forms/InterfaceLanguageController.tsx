import { InterfaceLanguage } from './InterfaceLanguage'
import { useInterfaceLanguageForm, type InterfaceLanguageForm } from './useInterfaceLanguageForm'

/** Lets a signed-in learner choose the language of the interface and of all translations. */
export function InterfaceLanguageController(form: InterfaceLanguageForm) {
  return <InterfaceLanguage {...useInterfaceLanguageForm(form)} />
}
