export { FeedClipRoute as default } from '@/shell/unfinishedRoutes'
