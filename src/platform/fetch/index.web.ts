import type { Fetch } from './contract'

export const fetch: Fetch = (input, init) => globalThis.fetch(input, init)
