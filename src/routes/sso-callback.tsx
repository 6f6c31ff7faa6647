export { SsoCallback as default } from '@/shell/accountRoutes'
