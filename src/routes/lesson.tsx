export { CourseRoute as default } from '@/shell/CourseRoute'
