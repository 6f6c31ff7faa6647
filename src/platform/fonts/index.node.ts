import type { Fonts } from './contract'

/** Nothing is drawn in Node.js. */
export const fonts: Fonts = { load: async () => {}, whenDrawn: async () => {} }
