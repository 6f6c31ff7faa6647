import { appEnvironment } from '@/config/appEnvironment'
import { parseCourseRelease, type CourseRelease } from '@/course/model/courseRelease'
import { interfaceLanguage } from '@/i18n/translator'
import { contentApi } from '@/lib/app-api/appApi'
import {
  conditionalReadQuery,
  type ConditionalCacheEntry,
  type ReadCache,
} from '@/lib/query/conditionalRead'
import { accountDeviceSetting, deviceSetting } from '@/lib/device/deviceSettings'
import { asRecord } from '@/lib/valueChecks'

type CachedRelease = { release: CourseRelease; etag?: string; cacheVersion: number }

type Answer = Awaited<ReturnType<typeof contentApi.courseRelease>>
let ahead: { language: string; answer: Promise<Answer | undefined> } | undefined

/** Asks for the release before the device can say which one it has. For a first visit: it has none. */
export function requestCourseReleaseAhead(language = interfaceLanguage()): void {
  const answer = contentApi.courseRelease(undefined, undefined, language)
  ahead = { language, answer: answer.catch(() => undefined) }
}

/** The newest release. The last good one is kept on the device, whoever is signed in. */
export function courseReleaseQuery(language: string = interfaceLanguage()) {
  return conditionalReadQuery({
    key: ['course-release', 1, language],
    cache: releaseCache(language),
    async fetch(etag, signal) {
      const early = etag === undefined && ahead?.language === language && (await ahead.answer)
      signal.throwIfAborted() // whoever asks next gets it
      ahead = undefined
      return early || contentApi.courseRelease(etag, signal, language)
    },
    decode: parseCourseRelease,
  })
}

/** The release that an account sees: one whose next lesson was on this device when it was stored. */
export function usableCourseRelease(accountId: string, language: string = interfaceLanguage()) {
  return accountDeviceSetting<CourseRelease | null>(accountId, {
    key: `course-usable-release${suffixOf(language)}`,
    defaultValue: null,
    decode: (value) => (value === null ? null : parseCourseRelease(value)),
  })
}

function releaseCache(language: string): ReadCache<ConditionalCacheEntry<CourseRelease>> {
  const key = `course-release:1:player${suffixOf(language)}`
  const setting = deviceSetting<CachedRelease | null>(
    { key, defaultValue: null, decode: decodeCachedRelease },
    `${appEnvironment.storageNamespace}:${key}`,
  )
  return {
    async get() {
      const cached = await setting.get()
      return (
        cached && { value: cached.release, etag: cached.etag, cacheVersion: cached.cacheVersion }
      )
    },
    set: (entry) =>
      setting.set(
        entry && { release: entry.value, etag: entry.etag, cacheVersion: entry.cacheVersion },
      ),
  }
}

function decodeCachedRelease(stored: unknown): CachedRelease | null {
  if (stored === null) return null
  const { release, etag, cacheVersion } = asRecord(stored)
  return {
    release: parseCourseRelease(release),
    ...(typeof etag === 'string' && { etag }),
    cacheVersion: typeof cacheVersion === 'number' ? cacheVersion : 0,
  }
}

const suffixOf = (language: string) => (language === 'zh-CN' ? '' : `:${language}`)
