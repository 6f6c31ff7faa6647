export { TimeZoneRoute as default } from '@/shell/settingsRoutes'
