export { LanguagePreferencesRoute as default } from '@/shell/lazy/lazyScreens'
