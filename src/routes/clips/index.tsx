export { ClipListRoute as default } from '@/shell/unfinishedRoutes'
