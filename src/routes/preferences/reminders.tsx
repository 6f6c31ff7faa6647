export { ReminderPreferencesRoute as default } from '@/shell/settingsRoutes'
