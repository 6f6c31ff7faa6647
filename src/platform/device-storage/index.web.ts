import { storageError, type DeviceStorage } from './contract'

export const deviceStorage: DeviceStorage = {
  // A page isn't told of the disk, only of the share of it that the browser would give to the page.
  async diskUsage() {
    const { quota, usage } = (await navigator.storage?.estimate()) ?? {}
    if (quota === undefined || usage === undefined) {
      throw storageError('StorageModuleUnavailable', 'This browser does not estimate storage.')
    }
    return { totalBytes: quota, freeBytes: quota - usage, appBytes: usage, appBytesComplete: true }
  },
  // Responses and pictures lie in the browser's own cache. It doesn't count towards the page's
  // storage and only the browser can empty it, so the application has no such caches here.
  networkCacheUsage: async () => 0,
  clearNetworkCache: async () => {},
  imageCacheUsage: async () => 0,
  clearImageCache: async () => {},
}
