export { PreferencesRoute as default } from '@/shell/settingsRoutes'
