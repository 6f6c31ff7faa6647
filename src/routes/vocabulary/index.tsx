export { VocabularyListRoute as default } from '@/shell/unfinishedRoutes'
