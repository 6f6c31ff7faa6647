import { featureFlags, LOCAL_FEATURE_FLAGS } from '@/config/featureFlags'

export type InterfaceLanguageOption = { languageTag: string; displayName: string }

export const INTERFACE_LANGUAGES: readonly InterfaceLanguageOption[] = [
  { languageTag: 'en', displayName: 'English' },
  { languageTag: 'zh-CN', displayName: '简体中文' },
  { languageTag: 'zh-Hant', displayName: '繁體中文' },
]

const englishEnabled = flag('english.enabled')
const traditionalChineseEnabled = flag('traditionalChinese.enabled')

const BASE_LANGUAGES = INTERFACE_LANGUAGES.filter(
  ({ languageTag }) =>
    (languageTag !== 'en' || englishEnabled) &&
    (languageTag !== 'zh-Hant' || traditionalChineseEnabled),
)

/** Every language that can be chosen right now. Replaced whole, so a change shows in its identity. */
export let AVAILABLE_INTERFACE_LANGUAGES: readonly InterfaceLanguageOption[] = BASE_LANGUAGES

export const DEFAULT_UI_LANGUAGE = englishEnabled ? 'en' : 'zh-CN'

const subscribers = new Set<() => void>()

/**
 * The interface language that a tag speaks of, or null. It may be one that is switched off:
 * ask `resolveInterfaceLanguage` for one that can be shown.
 */
export function supportedUiLanguage(tag: string): string | null {
  if (isAvailable(tag)) return tag
  const [, language, script, region] =
    /^([a-z]{2,3})(?:-([a-z]{4}))?(?:-([a-z]{2}|[0-9]{3}))?(?:-|$)/i.exec(tag) ?? []
  switch (language?.toLowerCase()) {
    case 'en':
      return 'en'
    case 'zh':
      if (script) return script.toLowerCase() === 'hant' ? 'zh-Hant' : 'zh-CN'
      return ['TW', 'HK', 'MO'].includes(region?.toUpperCase() ?? '') ? 'zh-Hant' : 'zh-CN'
    default:
      return null
  }
}

export function resolveInterfaceLanguage(tag?: string | null): string {
  const candidate = tag ? supportedUiLanguage(tag) : null
  return candidate !== null && isAvailable(candidate) ? candidate : DEFAULT_UI_LANGUAGE
}

/** Offers these languages besides the built-in ones, in place of whatever was registered before. */
export function registerLanguageOptions(options: readonly InterfaceLanguageOption[]): void {
  const byTag = new Map(BASE_LANGUAGES.map((option) => [option.languageTag, option]))
  for (const { languageTag, displayName } of options) {
    if (isLanguageTag(languageTag) && displayName)
      byTag.set(languageTag, { languageTag, displayName })
  }
  const next = [...byTag.values()]
  if (JSON.stringify(next) === JSON.stringify(AVAILABLE_INTERFACE_LANGUAGES)) return
  AVAILABLE_INTERFACE_LANGUAGES = next
  for (const subscriber of [...subscribers]) subscriber()
}

export function subscribeLanguageOptions(subscriber: () => void): () => void {
  subscribers.add(subscriber)
  return () => void subscribers.delete(subscriber)
}

/** The entry of a record that carries one text for each built-in language. */
export function bundledContent<T>(
  content: Record<'en' | 'zh-CN' | 'zh-Hant', T>,
  language: string,
): T {
  return content[language === 'zh-CN' || language === 'zh-Hant' ? language : 'en']
}

export function isLanguageTag(tag: string): boolean {
  return /^[a-z]{2,3}(-[a-z0-9]{2,8})*$/i.test(tag)
}

function isAvailable(tag: string): boolean {
  return AVAILABLE_INTERFACE_LANGUAGES.some((option) => option.languageTag === tag)
}

function flag(name: 'english.enabled' | 'traditionalChinese.enabled'): boolean {
  return featureFlags.isFeatureEnabled(name) ?? LOCAL_FEATURE_FLAGS[name]
}
