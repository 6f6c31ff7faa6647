import type { Breathing as PlatformBreathing } from './contract'

/** Nothing moves in Node.js. */
export const Breathing: PlatformBreathing = ({ children }) => children
