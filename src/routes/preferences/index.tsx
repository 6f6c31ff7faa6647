export { PreferencesRoute as default } from '@/shell/lazy/lazyScreens'
