export { TimeZoneRoute as default } from '@/shell/unfinishedRoutes'
