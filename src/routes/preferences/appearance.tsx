export { AppearanceController as default } from '@/shell/lazy/lazyScreens'
