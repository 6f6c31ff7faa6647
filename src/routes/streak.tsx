export { StreakRoute as default } from '@/shell/StreakRoute'
