export { ReminderPreferencesRoute as default } from '@/shell/unfinishedRoutes'
