export { monitoring } from './hostedClient'
