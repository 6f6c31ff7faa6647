export { CourseRoute as default } from '@/shell/unfinishedRoutes'
