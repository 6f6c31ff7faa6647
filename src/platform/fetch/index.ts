import type { Fetch } from './contract'

export const fetch: Fetch = async (input, init) => {
  try {
    return await globalThis.fetch(input, init)
  } catch (error) {
    // The phone's client reports an abort like a broken connection.
    const signal = init?.signal ?? (input instanceof Request ? input.signal : undefined)
    signal?.throwIfAborted()
    throw error
  }
}
