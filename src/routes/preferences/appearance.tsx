export { AppearanceController as default } from '@/shell/settingsRoutes'
