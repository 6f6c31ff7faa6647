import { useEffect } from 'react'
import { resolveInterfaceLanguage } from '@/i18n/languages'
import { useInterfaceLanguage } from '@/i18n/translator'
import { useLearningSetup } from '@/learning/app/LearningSetup'

/**
 * Makes this the language of a guest, and tells when there is nothing more to wait for. It goes
 * through the onboarding record: the interface follows that, and would undo any other change.
 */
export function useGuestLanguage(languageTag: string | undefined): boolean {
  const { session, onboarding } = useLearningSetup()
  const spoken = useInterfaceLanguage()
  const wanted = languageTag && !session ? resolveInterfaceLanguage(languageTag) : undefined
  useEffect(() => {
    if (!wanted || onboarding.loading || onboarding.error) return
    if (onboarding.preferences.supportLanguage !== wanted) onboarding.setSupportLanguage(wanted)
  }, [wanted, onboarding])
  return !wanted || spoken === wanted
}
