export { ClipListRoute as default } from '@/shell/lazy/lazyScreens'
