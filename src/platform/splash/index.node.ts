import type { Splash } from './contract'

export const splash: Splash = { hold: async () => {}, hide: async () => {} }
