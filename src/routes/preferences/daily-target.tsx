export { DailyTargetRoute as default } from '@/shell/lazy/lazyScreens'
