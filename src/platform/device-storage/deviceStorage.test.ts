import { requireOptionalNativeModule } from 'expo'
import { getInfoAsync } from 'expo-file-system/legacy'
import { join } from 'node:path/posix'
import { beforeEach, expect, it, vi } from 'vitest'
import { deviceStorage } from './index.ts'

vi.mock('expo', () => ({ requireOptionalNativeModule: vi.fn() }))
vi.mock('expo-image', () => ({ Image: {} }))
vi.mock('expo-file-system/legacy', () => ({ getInfoAsync: vi.fn() }))
vi.mock('expo-file-system', () => ({
  Paths: {
    join,
    document: '/app/files',
    cache: '/app/cache',
    totalDiskSpace: 64e9,
    availableDiskSpace: 10e9,
  },
}))

const FOLDERS = {
  '/app': 900,
  '/app/files': 200,
  '/app/cache': 300,
  '/app/cache/image_manager_disk_cache': 50,
}
beforeEach(() => {
  vi.mocked(requireOptionalNativeModule).mockReturnValue(null)
  read(FOLDERS)
})

/** Lets the system read these folders, and refuse all others. */
const read = (folders: Partial<typeof FOLDERS>) =>
  vi.mocked(getInfoAsync).mockImplementation(async (uri) => {
    const size = folders[uri as keyof typeof FOLDERS]
    if (size === undefined) throw new Error('This folder can not be read.')
    return { exists: true, isDirectory: true, uri, size, modificationTime: 0 }
  })

it('counts all that the application has stored, and says so when some of it is out of reach', async () => {
  const disk = { totalBytes: 64e9, freeBytes: 10e9 }
  expect(await deviceStorage.diskUsage()).toEqual({
    ...disk,
    appBytes: 900,
    appBytesComplete: true,
  })
  expect(await deviceStorage.imageCacheUsage()).toBe(50)
  const { '/app': _, ...own } = FOLDERS
  read(own)
  expect(await deviceStorage.diskUsage()).toEqual({
    ...disk,
    appBytes: 500,
    appBytesComplete: false,
  })
})

it('refuses a native module that is too old, rather than mix its figures with others', async () => {
  const clearNetworkCache = async () => {}
  vi.mocked(requireOptionalNativeModule).mockReturnValue({ clearNetworkCache })
  for (const measure of [deviceStorage.diskUsage, deviceStorage.imageCacheUsage])
    await expect(measure()).rejects.toMatchObject({ name: 'StorageModuleUnavailable' })
})
