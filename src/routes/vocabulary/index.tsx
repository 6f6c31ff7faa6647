export { VocabularyListRoute as default } from '@/shell/libraryRoutes'
