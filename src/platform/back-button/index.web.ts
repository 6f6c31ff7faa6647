import type { BackButton } from './contract'

/** A browser's back button belongs to the history. Windows close by the Escape key there. */
export const backButton: BackButton = { consume: () => () => {} }
