import { supportSiteBaseUrl } from '@/config/webSites'
import { interfaceLanguage } from '@/i18n/translator'
import { inAppBrowser } from '@/platform/in-app-browser'

export type SupportDocument =
  'help' | 'terms' | 'privacy' | 'community/feedback' | 'community/updates'

/** Whether this build knows the product's web site. */
export const supportDocumentsAvailable = Boolean(supportSiteBaseUrl)

/** Opens a page of the product's web site in the learner's language. */
export async function openSupportDocument(document: SupportDocument): Promise<void> {
  if (!supportSiteBaseUrl) throw new Error('EXPO_PUBLIC_SUPPORT_SITE_URL is not set.')
  await inAppBrowser.openPage(supportDocumentUrl(supportSiteBaseUrl, document, interfaceLanguage()))
}

/** English pages stand at the site's root. */
export function supportDocumentUrl(
  site: string,
  document: SupportDocument,
  language: string,
): string {
  return [site, ...(language === 'en' ? [] : [language]), document].join('/')
}
