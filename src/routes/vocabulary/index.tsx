export { VocabularyListRoute as default } from '@/shell/lazy/lazyScreens'
