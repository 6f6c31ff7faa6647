import type { QueryClient } from '@tanstack/react-query'
import { createQueryClient } from './createQueryClient'

let deviceClient: QueryClient | undefined

/** For data that belongs to the device: it outlives every session. */
export function getDeviceQueryClient(): QueryClient {
  return (deviceClient ??= createQueryClient())
}
