import { requireOptionalNativeModule } from 'expo'
import { Image } from 'expo-image'
import { storageError, type DeviceStorage } from './contract'
import { fileSystemStorage } from './fileSystemStorage'

const OPERATIONS = [
  'diskUsage',
  'clearNetworkCache',
  'networkCacheUsage',
  'imageCacheUsage',
] as const
type PeltoStorage = Pick<DeviceStorage, (typeof OPERATIONS)[number]>

function native(): PeltoStorage {
  const module = requireOptionalNativeModule<PeltoStorage>('PeltoStorage')
  if (!module) return fileSystemStorage
  if (OPERATIONS.every((name) => typeof module[name] === 'function')) return module
  throw storageError(
    'StorageModuleUnavailable',
    'Rebuild the development app to include PeltoStorage.',
  )
}

export const deviceStorage: DeviceStorage = {
  async diskUsage() {
    const usage = await native().diskUsage()
    if (typeof usage.appBytesComplete === 'boolean') return usage
    throw storageError(
      'StorageModuleUnavailable',
      'Rebuild the development app to update PeltoStorage accounting.',
    )
  },
  networkCacheUsage: async () => native().networkCacheUsage(),
  clearNetworkCache: async () => native().clearNetworkCache(),
  imageCacheUsage: async () => native().imageCacheUsage(),
  async clearImageCache() {
    const finished = await Promise.all([Image.clearMemoryCache(), Image.clearDiskCache()])
    if (finished.every(Boolean)) return
    throw storageError('StorageImageCacheError', 'Image cache clearing did not complete.')
  },
}
