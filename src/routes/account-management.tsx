export { AccountManagementRoute as default } from '@/shell/settingsRoutes'
