/*
 * Checks clearing and measuring at two levels. The first tests sign in, fill the replica and run
 * `cacheStorage` on it; the next ones give `StorageResourceManager` small invented resources that
 * fail, abort or record their clearing. A table of size texts closes the file.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { files } from '@/platform/files'
import { cacheStorage, materialCacheBytes } from './cacheStorage'
import { databaseFreeBytes } from './compactUserData'
import {
  storageGroup,
  StorageResourceManager,
  type StorageResource,
} from './StorageResourceManager'
import { storageCategorySize, storageGigabytes, storageSize } from './storageSize'

const application = setUpApplication()
/**
 * Its controller is not kept, so this signal never aborts.
 */
const { signal } = new AbortController()
const MEGABYTE = 2 ** 20
/**
 * Does nothing until `fillCache` signs in, so the cleanup also works after tests that need no
 * account.
 */
let signOut = () => {}
afterEach(() => {
  signOut()
  vi.restoreAllMocks()
})

/**
 * Stores one cached material and one saved clip, then returns the ids and size of the cache group.
 * The account must be signed in before its data is initialized.
 */
async function fillCache() {
  signOut = application.signIn(await application.control.createAccount())
  await initializeUserData()
  await powerSyncDatabase.execute(
    "INSERT INTO cache_space_clip_materials (id, material) VALUES ('a', ?)",
    ['猫'.repeat(MEGABYTE)],
  )
  await powerSyncDatabase.execute("INSERT INTO clip_saves (id) VALUES ('saved')")
  return storageGroup((await cacheStorage.inspect(signal)).resources, 'cache')
}
const pages = async () =>
  (await powerSyncDatabase.get<{ page_count: number }>('PRAGMA page_count')).page_count

it("clears the cache in order and shrinks the replica, but keeps what is the learner's", async () => {
  const { ids, bytes } = await fillCache()
  // 2 ** 20 characters of three UTF-8 bytes each make 3 MB. Other caches may add to that, hence a
  // lower bound.
  expect(bytes).toBeGreaterThanOrEqual(3 * MEGABYTE)
  const before = await pages()
  // The ids come in the order of the manager's list. 'public-content' is absent because it belongs
  // to the downloads.
  expect(await cacheStorage.clear(ids, signal)).toEqual(
    ['media', 'study', 'materials', 'snapshots', 'network', 'images', 'database'].map((id) => ({
      id,
      error: null,
    })),
  )
  expect([await materialCacheBytes(), await databaseFreeBytes()]).toEqual([0, 0])
  expect(await pages()).toBeLessThan(before / 2)
  expect(await powerSyncDatabase.getAll('SELECT id FROM clip_saves')).toEqual([{ id: 'saved' }])
})

it('says so when the disk is too full to shrink the replica', async () => {
  await fillCache()
  // Deleted rows leave their pages in the file, so it still holds over 3 MB. Compaction asks for
  // twice its size, at least 6 MB, and finds 4.
  vi.spyOn(files, 'freeBytes').mockReturnValue(4 * MEGABYTE)
  expect(await cacheStorage.clear(['materials', 'database'], signal)).toEqual([
    { id: 'materials', error: null },
    { id: 'database', error: 'StorageSpaceRequired' },
  ])
})

/**
 * Each resource overrides only what its test needs. The device's measurement rejects with a plain
 * string, which has no error name and so is reported as 'StorageError'.
 */
function managerOf(...resources: Partial<StorageResource>[]) {
  const cleared: string[] = []
  const whole = resources.map(({ id = '', ...own }): StorageResource => ({
    id,
    group: 'cache',
    measure: async () => ({ bytes: 9, reclaimableBytes: 5 }),
    clear: async () => cleared.push(id),
    ...own,
  }))
  return { cleared, manager: new StorageResourceManager(whole, () => Promise.reject('no module')) }
}
/**
 * Throws at once instead of returning a rejected promise, so the manager must cope with that too.
 */
const fail = () => {
  throw new RangeError('Broken.')
}

it('reports the others when one resource fails, and gives its group no size', async () => {
  const { manager } = managerOf(
    { id: 'a', measure: fail, clear: fail },
    { id: 'b' },
    { id: 'c', group: 'downloads' },
  )
  const { deviceError, resources } = await manager.inspect(signal)
  expect(deviceError).toBe('StorageError')
  expect(storageGroup(resources, 'cache')).toEqual({ ids: ['a', 'b'], bytes: null })
  expect(storageGroup(resources, 'downloads')).toEqual({ ids: ['c'], bytes: 5 })
  // The repeated 'a' yields a single result, and its failure does not stop 'b'.
  expect(await manager.clear(['a', 'b', 'a'], signal)).toEqual([
    { id: 'a', error: 'RangeError' },
    { id: 'b', error: null },
  ])
})

it('clears nothing beside an unknown id, nothing twice at once, and nothing after an abort', async () => {
  const leaving = new AbortController()
  const { manager, cleared } = managerOf(
    { id: 'a', clear: async () => leaving.abort() },
    { id: 'b' },
  )
  // 'b' is known and comes first, yet it must stay uncleared because 'x' is not found.
  await expect(manager.clear(['b', 'x'], signal)).rejects.toThrow('Unknown storage resource: x')
  // Not awaited, so the second call meets a clearing under way. Clearing 'a' aborts the signal,
  // and the check before 'b' then rejects.
  const first = manager.clear(['a', 'b'], leaving.signal)
  const second = manager.clear(['b'], signal)
  await Promise.all([
    expect(first).rejects.toThrow('aborted'),
    expect(second).rejects.toThrow('already running'),
  ])
  expect(cleared).toEqual([])
})

// The rows sit on the limits between units: one byte less than a megabyte is still written in KB
// and rounds up to 1,024.
it.each([
  [storageSize, 0, '0 KB'],
  [storageSize, 1536, '1.5 KB'],
  [storageSize, MEGABYTE - 1, '1,024 KB'],
  [storageGigabytes, 512 * MEGABYTE, '0.50 GB'],
  [storageCategorySize, 1024 * MEGABYTE, '1,024.0 MB'],
  [storageCategorySize, 1024 * MEGABYTE + 1, '1.0 GB'],
])('%o writes %i bytes as %s', (format, bytes, text) => {
  expect(format(bytes, 'en')).toBe(text)
})
