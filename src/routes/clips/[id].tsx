export { FeedClipRoute as default } from '@/shell/FeedClipRoute'
