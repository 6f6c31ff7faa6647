import type { Fetch } from './contract'

export const fetch: Fetch = async (input, init) => {
  try {
    return await globalThis.fetch(input, init)
  } catch (error) {
    // Safari reports a lost connection with a message of its own.
    const isLost = error instanceof TypeError && error.message === 'Load failed'
    throw isLost ? new TypeError('Failed to fetch', { cause: error }) : error
  }
}
