import { useQuery, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useEffect, useMemo, useSyncExternalStore } from 'react'
import { appEnvironment } from '@/config/appEnvironment'
import {
  isLanguageTag,
  AVAILABLE_INTERFACE_LANGUAGES,
  registerLanguageOptions,
  subscribeLanguageOptions,
  type InterfaceLanguageOption,
} from '@/i18n/languages'
import {
  installPublishedMessages,
  useInterfaceLanguage,
  type PublishedMessages,
} from '@/i18n/translator'
import { contentApi } from '@/lib/app-api/appApi'
import { conditionalReadQuery, type ConditionalCacheEntry } from '@/lib/query/conditionalRead'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { isRecord } from '@/lib/valueChecks'

export type LanguageCatalogEntry = InterfaceLanguageOption & {
  messages?: PublishedMessages
  /** Offered to learners only with the support role "available". */
  managed?: boolean
  supportRole?: string
}

type StoredCatalog = ConditionalCacheEntry<LanguageCatalogEntry[]>

/** Keeps up with the languages and texts that the server publishes, and lists what can be chosen. */
export function useLanguageCatalog(): readonly InterfaceLanguageOption[] {
  const language = useInterfaceLanguage()
  const client = useQueryClient()
  const { data } = useQuery(useMemo(() => languageCatalogQuery(language), [language]))
  useEffect(() => {
    if (data) applyLanguageCatalog(data, client)
  }, [data, client])
  return useSyncExternalStore(subscribeLanguageOptions, availableLanguages, availableLanguages)
}

function languageCatalogQuery(language: string) {
  return conditionalReadQuery({
    key: ['language-catalog', language],
    cache: storedCatalog(language),
    fetch: (etag, signal) => contentApi.languages(language, etag, signal),
    decode: decodeLanguageCatalog,
  })
}

/** Texts first: a language is offered only once it can be shown. */
function applyLanguageCatalog(catalog: readonly LanguageCatalogEntry[], client: QueryClient): void {
  for (const { languageTag, messages } of catalog) {
    if (messages) installPublishedMessages(languageTag, messages)
  }
  const before = AVAILABLE_INTERFACE_LANGUAGES
  registerLanguageOptions(
    catalog.filter((entry) => entry.managed === true && entry.supportRole === 'available'),
  )
  if (AVAILABLE_INTERFACE_LANGUAGES === before) return
  // What the account learns in was worked out against the languages known before.
  void client.invalidateQueries({
    predicate: ({ queryKey }) =>
      queryKey.includes('account-learning') || queryKey[0] === 'account-bootstrap',
  })
}

/** All or nothing: half a catalog would take languages away from those who use them. */
export function decodeLanguageCatalog(value: unknown): LanguageCatalogEntry[] {
  if (Array.isArray(value) && value.every(isCatalogEntry)) return value
  throw new Error('Invalid language catalog')
}

function isCatalogEntry(value: unknown): value is LanguageCatalogEntry {
  if (!isRecord(value)) return false
  const { languageTag, displayName, messages } = value
  return (
    typeof displayName === 'string' &&
    typeof languageTag === 'string' &&
    isLanguageTag(languageTag) &&
    (!messages ||
      (isRecord(messages) && Object.values(messages).every((text) => typeof text === 'string')))
  )
}

function storedCatalog(language: string) {
  const key = `language-catalog:${language}`
  return deviceSetting<StoredCatalog | null>(
    { key, defaultValue: null, decode: decodeStoredCatalog },
    `${appEnvironment.storageNamespace}:${key}`,
  )
}

function decodeStoredCatalog(stored: unknown): StoredCatalog | null {
  if (stored === null) return null
  if (!isRecord(stored)) throw new Error('Invalid language catalog')
  const { etag, cacheVersion } = stored
  return {
    value: decodeLanguageCatalog(stored.value),
    ...(typeof etag === 'string' && { etag }),
    cacheVersion: typeof cacheVersion === 'number' ? cacheVersion : 0,
  }
}

function availableLanguages(): readonly InterfaceLanguageOption[] {
  return AVAILABLE_INTERFACE_LANGUAGES
}
