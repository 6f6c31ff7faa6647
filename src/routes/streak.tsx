export { StreakRoute as default } from '@/shell/lazy/lazyScreens'
