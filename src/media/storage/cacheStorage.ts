/*
 * Lists the stores that can be measured and cleared, and offers their snapshot as a query. Each
 * entry ties an id and a group to functions from elsewhere in the app, and the manager runs them.
 * The order of the list matters when its ids are passed on to `clear`: 'database' follows the
 * other caches because compaction can only give back room that their deleted rows have already
 * left.
 */
import { queryOptions } from '@tanstack/react-query'
import { appEnvironment } from '@/config/appEnvironment'
import { clearContentResources, contentResourceUsage } from '@/course/packages/contentStorage'
import { studyCacheUsage, trimStudyCache } from '@/dictionary/store/studyCache'
import { invalidateContent } from '@/learning/content/invalidateContent'
import { cachedStudyIdentities } from '@/learning/study/changes/cachedStudyIdentities'
import { currentAccountId } from '@/lib/http/accessTokens'
import { getSessionQueryClient, queryGuard, queryOwner } from '@/lib/query/accountSession'
import { clearListSnapshots, listSnapshotBytes } from '@/lib/query/listSnapshots'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { clearMediaCache, mediaCacheUsage } from '@/media/cache/mediaCache'
import { deviceStorage } from '@/platform/device-storage'
import { compactUserData, databaseFreeBytes } from './compactUserData'
import { StorageResourceManager } from './StorageResourceManager'

const FRESH_MS = 5_000

/** All that the learner may clear, in the order in which it is cleared: the database shrinks last. */
export const cacheStorage = new StorageResourceManager(
  [
    { id: 'media', group: 'cache', measure: mediaCacheUsage, clear: clearMediaCache },
    {
      id: 'study',
      group: 'cache',
      // Read anew at each call, since this list is built only once, when the module loads.
      measure: () => studyCacheUsage(wordsInUse()),
      clear: () => trimStudyCache(0, wordsInUse()),
    },
    {
      id: 'materials',
      group: 'cache',
      measure: allReclaimable(materialCacheBytes),
      // The arrow keeps the manager's abort signal from being passed on as an argument.
      clear: () => invalidateContent(),
    },
    {
      id: 'snapshots',
      group: 'cache',
      measure: allReclaimable(() =>
        listSnapshotBytes(appEnvironment.storageNamespace, accountId()),
      ),
      // Without an account `accountId` throws here, inside the call, so the manager reports it as
      // this store's error and goes on.
      clear: () => clearListSnapshots(appEnvironment.storageNamespace, accountId()),
    },
    {
      id: 'network',
      group: 'cache',
      measure: allReclaimable(deviceStorage.networkCacheUsage),
      clear: deviceStorage.clearNetworkCache,
    },
    {
      id: 'images',
      group: 'cache',
      measure: allReclaimable(deviceStorage.imageCacheUsage),
      clear: deviceStorage.clearImageCache,
    },
    {
      id: 'database',
      group: 'cache',
      measure: allReclaimable(databaseFreeBytes),
      clear: compactUserData,
    },
    {
      id: 'public-content',
      group: 'downloads',
      measure: contentResourceUsage,
      clear: clearContentResources,
    },
  ],
  deviceStorage.diskUsage,
)

/**
 * The owner is part of the key, so one owner's snapshot is not shown to another. Measuring may run
 * offline, which is why the network mode is 'always'.
 */
export function storageQuery() {
  return queryOptions({
    queryKey: ['cache-storage', ...queryOwner()],
    staleTime: FRESH_MS,
    networkMode: 'always',
    async queryFn({ signal }) {
      // Taken before the measuring and called after it: if the guard throws, the snapshot is
      // dropped instead of cached.
      const guard = queryGuard(signal)
      const snapshot = await cacheStorage.inspect(signal)
      guard()
      return snapshot
    },
  })
}

/**
 * SQLite's `length` counts characters in a text but bytes in a blob, so '猫' counts as 3 only after
 * the cast. `total` gives 0 for an empty table, where `sum` would give null.
 */
export async function materialCacheBytes(): Promise<number> {
  const { bytes } = await powerSyncDatabase.get<{ bytes: number }>(
    'SELECT total(length(CAST(material AS BLOB))) AS bytes FROM cache_space_clip_materials',
  )
  return bytes
}

/**
 * For stores that can be emptied whole: a measured 7 becomes 7 bytes, all 7 of them reclaimable.
 */
function allReclaimable(measure: () => Promise<number>) {
  return async () => {
    const bytes = await measure()
    return { bytes, reclaimableBytes: bytes }
  }
}

function wordsInUse(): string[] {
  return cachedStudyIdentities(getSessionQueryClient())
}

function accountId(): string {
  const id = currentAccountId()
  if (!id) throw new Error('Storage requires an active account')
  return id
}
