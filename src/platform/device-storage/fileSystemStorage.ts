import { Paths } from 'expo-file-system'
// The newer functions measure a folder on the script's own thread, which takes a while for a full cache.
import { getInfoAsync } from 'expo-file-system/legacy'
import type { DeviceStorage } from './contract'

/** Where the image library keeps its pictures: SDWebImage on an iPhone, Glide on Android. */
const IMAGE_FOLDER =
  process.env.EXPO_OS === 'ios' ? 'com.hackemist.SDImageCache' : 'image_manager_disk_cache'

/** What can be told of the storage without a native module of ours. */
export const fileSystemStorage: Omit<DeviceStorage, 'clearImageCache'> = {
  async diskUsage() {
    // The databases and settings lie beside the two folders that the application can name.
    const all = await sizeOf(Paths.join(Paths.document, '..')).catch(() => undefined)
    const appBytes =
      all ?? (await sizeOf(Paths.join(Paths.document))) + (await sizeOf(Paths.join(Paths.cache)))
    return {
      totalBytes: Paths.totalDiskSpace,
      freeBytes: Paths.availableDiskSpace,
      appBytes,
      appBytesComplete: all !== undefined,
    }
  },
  // The system holds its network cache open: files that are taken from under it would break it.
  networkCacheUsage: async () => 0,
  clearNetworkCache: async () => {},
  imageCacheUsage: () => sizeOf(Paths.join(Paths.cache, IMAGE_FOLDER)),
}

async function sizeOf(address: string): Promise<number> {
  const folder = await getInfoAsync(address)
  return folder.exists ? folder.size : 0
}
