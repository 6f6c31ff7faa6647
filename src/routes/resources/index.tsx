export { ResourcesRoute as default } from '@/shell/settingsRoutes'
