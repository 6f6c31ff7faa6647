export { CacheStorageRoute as default } from '@/shell/unfinishedRoutes'
