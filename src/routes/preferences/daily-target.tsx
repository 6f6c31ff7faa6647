export { DailyTargetRoute as default } from '@/shell/unfinishedRoutes'
