export { CacheStorageRoute as default } from '@/shell/lazy/lazyScreens'
