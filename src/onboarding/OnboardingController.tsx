import type { InterfaceLanguageOption } from '@/i18n/languages'
import { t } from '@/i18n/translator'
import type { OnboardingFlow } from '@/learning/app/LearningSetup'
import { UnfinishedPage } from '@/ui/UnfinishedPage'

export type OnboardingControllerProps = {
  flow: OnboardingFlow
  signedIn: boolean
  languages: readonly InterfaceLanguageOption[]
  onLanguage: (languageTag: string) => void
}

export const OnboardingController = (_props: OnboardingControllerProps) => (
  <UnfinishedPage title={t('路径')} icon="tab.path" />
)
