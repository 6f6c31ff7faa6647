export { ClipListRoute as default } from '@/shell/libraryRoutes'
