export { SettingsRoute as default } from '@/shell/lazy/lazyScreens'
