import type { Splash } from './contract'

// A page has no picture of the system's above it.
export const splash: Splash = { hold: async () => {}, hide: async () => {} }
