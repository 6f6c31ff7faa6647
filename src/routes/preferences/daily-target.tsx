export { DailyTargetRoute as default } from '@/shell/settingsRoutes'
