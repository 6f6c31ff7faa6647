export { CourseRoute as default } from '@/shell/lazy/lazyScreens'
