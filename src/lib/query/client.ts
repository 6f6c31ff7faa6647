import type { QueryClient } from '@tanstack/react-query'
import { createQueryClient } from './createQueryClient'

let deviceClient: QueryClient | undefined

/** For data that belongs to the device: it outlives every session. */
export function getDeviceQueryClient(): QueryClient {
  if (!deviceClient) {
    deviceClient = createQueryClient()
    // No provider does it for this one, and a retry that paused in the background would never go on.
    deviceClient.mount()
  }
  return deviceClient
}
