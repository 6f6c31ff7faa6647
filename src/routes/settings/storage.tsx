export { CacheStorageRoute as default } from '@/shell/settingsRoutes'
