export { VocabularyDetailRoute as default } from '@/shell/libraryRoutes'
