export { analytics } from './hostedClient'
