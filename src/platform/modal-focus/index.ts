import type { ModalFocus } from './contract'

/** A phone's modal windows do this by themselves. */
export const modalFocus: ModalFocus = { enter: () => () => {} }
