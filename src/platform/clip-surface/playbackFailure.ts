import type { NativePlaybackError } from '@/lib/nativePlaybackError'
import { MediaRequestError } from '../clip-preparation/shareLoads'

/** Never with the error's message: it may hold the address, and that holds a ticket. */
export function requestFailure(error: unknown): NativePlaybackError {
  if (error instanceof MediaRequestError) {
    return { domain: error.name, httpStatus: error.status, causes: [] }
  }
  const isStalled = error instanceof Error && error.name === 'TimeoutError'
  // A TypeError is how `fetch` says that no answer came.
  if (isStalled || error instanceof TypeError) return { domain: 'NetworkError', causes: [] }
  return { domain: error instanceof Error ? error.name : 'Error', causes: [] }
}

export const decodingFailure = (error: MediaError | null): NativePlaybackError => ({
  domain: 'MediaError',
  code: error?.code,
  causes: [],
})
