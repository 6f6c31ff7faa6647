export type DeviceUsage = {
  totalBytes: number
  freeBytes: number
  /** What the application has stored, without the installation itself. */
  appBytes: number
  /** False when some files could not be counted, so that the real figure may be higher. */
  appBytesComplete: boolean
}

/** The room that the application takes, and the caches that the system keeps for it. */
export type DeviceStorage = {
  diskUsage(): Promise<DeviceUsage>
  networkCacheUsage(): Promise<number>
  clearNetworkCache(): Promise<void>
  imageCacheUsage(): Promise<number>
  clearImageCache(): Promise<void>
}

export type StorageErrorName =
  | 'StorageModuleUnavailable'
  | 'StorageImageCacheError'
  | 'StorageSpaceRequired'
  | 'StorageDatabaseBusy'

/** The storage screen tells failures apart by their name. */
export function storageError(name: StorageErrorName, message: string): Error {
  return Object.assign(new Error(message), { name })
}
