export { AccountManagementRoute as default } from '@/shell/accountRoutes'
