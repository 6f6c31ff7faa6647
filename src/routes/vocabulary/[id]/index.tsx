export { VocabularyDetailRoute as default } from '@/shell/lazy/lazyScreens'
