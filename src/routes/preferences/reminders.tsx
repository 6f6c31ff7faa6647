export { ReminderPreferencesRoute as default } from '@/shell/lazy/lazyScreens'
