export { SsoCallback as default } from '@/shell/SsoCallback'
