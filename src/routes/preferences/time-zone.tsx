export { TimeZoneRoute as default } from '@/shell/lazy/lazyScreens'
