import type { KeyPresses } from './contract'

/** A phone's keyboard does this by itself. */
export const keyPresses: KeyPresses = { start: () => () => {} }
