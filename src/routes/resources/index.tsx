export { ResourcesRoute as default } from '@/shell/lazy/lazyScreens'
