export { VocabularyDetailRoute as default } from '@/shell/unfinishedRoutes'
