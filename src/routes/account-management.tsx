export { AccountManagementRoute as default } from '@/shell/lazy/lazyScreens'
