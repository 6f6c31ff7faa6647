export { LanguagePreferencesRoute as default } from '@/shell/settingsRoutes'
