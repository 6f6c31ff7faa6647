import { errorText } from '@/lib/errors/errorText'
import { contentApi } from '@/lib/app-api/appApi'
import { getDeviceQueryClient } from '@/lib/query/client'
import {
  conditionalReadQuery,
  type ConditionalCacheEntry,
  type ReadCache,
} from '@/lib/query/conditionalRead'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { whenStartupSettled } from '@/lib/startup/startupMilestones'
import { debugFail } from '@/lib/telemetry/debugLog'
import { asRecord, isRecord } from '@/lib/valueChecks'
import { accountGuard, single } from './contentRequests'
import type { ContentTables } from './ContentTablesResponse'
import { defaultCatalog } from './defaultCatalog'
import { save } from './installContent'

/** The wordbooks that everybody can study. */
export type PublicContentCatalog = {
  packages: readonly { wordbookIds?: readonly string[] }[]
  resources?: readonly unknown[]
  tables: ContentTables
}

type StoredCatalog = PublicContentCatalog & { etag?: string; cacheVersion: number }

const SETTING_KEY = 'public-content-catalog'
const STAMP = 'catalog'
const FRESH_MS = 86_400_000

const storedCatalog = deviceSetting<StoredCatalog | null>(
  {
    key: SETTING_KEY,
    defaultValue: null,
    decode: (value) => (value === null ? null : (decodeCatalog(value) as StoredCatalog)),
  },
  SETTING_KEY,
)

const cache: ReadCache<ConditionalCacheEntry<PublicContentCatalog>> = {
  async get() {
    const stored = await storedCatalog.get()
    if (!stored) return null
    const { etag, cacheVersion, ...value } = stored
    return { value, etag, cacheVersion }
  },
  set: (entry) =>
    storedCatalog.set(
      entry && { ...entry.value, etag: entry.etag, cacheVersion: entry.cacheVersion },
    ),
}

/** Whether the server's catalog has been installed since the application started. */
let isRefreshed = false

/** The catalog that the device has, or with `refresh` the server's. */
export async function contentCatalog(refresh = false): Promise<PublicContentCatalog> {
  if (!refresh) return (await cache.get().catch(() => null))?.value ?? defaultCatalog
  const read = conditionalReadQuery({
    key: ['content-catalog-discovery'],
    cache,
    fetch: contentApi.catalog,
    decode: decodeCatalog,
    languageIndependent: true,
  })
  return getDeviceQueryClient().query({ ...read, staleTime: 0, gcTime: Infinity, retry: false })
}

/** Returns as soon as the replica has wordbooks. Newer ones follow in the background. */
export async function ensureContentCatalog(): Promise<void> {
  await initializeUserData()
  if (await isFresh()) return
  const hasBooks = await powerSyncDatabase.getOptional('SELECT id FROM cache_wordbooks LIMIT 1')
  const installing = single(STAMP, (signal) => install({ isFirst: !hasBooks }, signal))
  if (!hasBooks) return installing
  installing.catch((error: unknown) =>
    debugFail('content', 'catalog_refresh_failed', { reason: errorText(error) }),
  )
}

/** Brings the wordbooks that were published since the start. */
export async function refreshContentCatalog(): Promise<void> {
  const guard = accountGuard()
  await save(await contentCatalog(true), { stampKey: STAMP, guard })
}

async function install({ isFirst }: { isFirst: boolean }, signal: AbortSignal): Promise<void> {
  const guard = accountGuard(signal)
  if (await isFresh()) return
  const atHand = isFirst ? await contentCatalog() : undefined
  if (atHand?.tables.cache_wordbooks?.length) return save(atHand, { stampKey: STAMP, guard })
  // A device that has the server's catalog can wait for a newer one: writing it would hold up the
  // first clip's reads.
  if (!isFirst && (await contentCatalog()) !== defaultCatalog) await whenStartupSettled()
  await save(await contentCatalog(true), { stampKey: STAMP, guard })
  isRefreshed = true
}

async function isFresh(): Promise<boolean> {
  if (!isRefreshed) return false
  const stamp = await powerSyncDatabase.getOptional(
    'SELECT id FROM content_cache_entries WHERE id = ? AND fetched_at > ?',
    [STAMP, Date.now() - FRESH_MS],
  )
  return stamp !== null
}

function decodeCatalog(value: unknown): PublicContentCatalog {
  const { packages, resources = [], tables } = asRecord(value)
  if (!Array.isArray(packages) || !Array.isArray(resources) || !isRecord(tables)) {
    throw new Error('Invalid public content catalog.')
  }
  return value as PublicContentCatalog
}
