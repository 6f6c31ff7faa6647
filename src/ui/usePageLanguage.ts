import { useLayoutEffect } from 'react'
import { useInterfaceLanguage } from '@/i18n/translator'
import { pageLanguage } from '@/platform/page-language'

/** Called once, around everything that is shown. */
export function usePageLanguage(): void {
  const language = useInterfaceLanguage()
  useLayoutEffect(() => pageLanguage.show(language), [language])
}
