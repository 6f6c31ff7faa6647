import type { QueryClient } from '@tanstack/react-query'
import { createQueryClient } from './createQueryClient'

export {
  createSessionQueryClient,
  getSessionQueryClient,
  queryGuard,
  queryOwner,
  subscribeSessionQueryClient,
  type QueryOwner,
} from './accountSession'
export { cachePolicy } from './cachePolicy'
export { createQueryClient, trimInactiveStudyQueries } from './createQueryClient'

let deviceClient: QueryClient | undefined

/** For data that belongs to the device: it outlives every session. */
export function getDeviceQueryClient(): QueryClient {
  return (deviceClient ??= createQueryClient())
}
